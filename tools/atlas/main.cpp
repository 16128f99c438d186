// Turns the drawings of the painter into the atlases that the game loads.
//
//     atlas pack DRAWINGS OUT       packs every sheet of drawings; OUT/full and OUT/half get the pages and an index for
//                                   each atlas
//
// Pages are made in a cache folder ($LANTERNROAD_CACHE, else ~/.cache/lanternroad), named after their content, and
// copied from there. So only what has changed is drawn again, and all copies of the project share the rest.
#include "Sheet.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <exception>
#include <fmt/format.h>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace lantern {

namespace {

using Json = nlohmann::json;

struct Scale
{
    const char* folder;
    double factor;
};
constexpr std::array Scales{Scale{"full", 1}, Scale{"half", .5}};

fs::path FindCache(const fs::path& otherwise)
{
    std::vector<fs::path> places;
    if (const char* cache = std::getenv("LANTERNROAD_CACHE"))
        places.push_back(fs::path(cache) / "art");
    if (const char* home = std::getenv("HOME"))
        places.push_back(fs::path(home) / ".cache/lanternroad/art");
    for (const fs::path& place : places) {
        std::error_code error;
        fs::create_directories(place, error);
        if (access(place.c_str(), W_OK) == 0)
            return place;
    }
    return otherwise;
}

// Calls work(0) to work(count - 1) in all cores; the first error ends it.
void Parallel(size_t count, const std::function<void(size_t)>& work)
{
    std::atomic<size_t> next = 0;
    std::exception_ptr error;
    std::mutex mutex;
    {
        std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
        for (std::jthread& thread : threads)
            thread = std::jthread([&] {
                try {
                    for (size_t i; (i = next++) < count;)
                        work(i);
                } catch (...) {
                    next = count;
                    std::lock_guard lock(mutex);
                    error = std::current_exception();
                }
            });
    }
    if (error)
        std::rethrow_exception(error);
}

std::vector<Sheet> ReadSheets(const fs::path& folder)
{
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".json")
            files.push_back(entry.path());
    std::ranges::sort(files);
    std::vector<Sheet> sheets(files.size());
    Parallel(files.size(), [&](size_t i) { sheets[i] = ReadSheet(files[i]); });
    return sheets;
}

void DrawMissing(const std::vector<Sheet>& sheets, const fs::path& cache)
{
    struct Job
    {
        SheetPages* sheet;
        size_t picture;
        fs::path folder;
    };
    std::vector<std::unique_ptr<SheetPages>> missing;
    std::vector<Job> jobs;
    for (const Sheet& sheet : sheets)
        for (const Scale& scale : Scales) {
            const fs::path folder = cache / scale.folder;
            if (fs::exists(folder / (GetStem(sheet) + ".json")))
                continue;
            fs::create_directories(folder);
            missing.push_back(std::make_unique<SheetPages>(sheet, scale.factor));
            for (size_t i = 0; i < missing.back()->GetPictureCount(); ++i)
                jobs.push_back({missing.back().get(), i, folder});
        }
    Parallel(jobs.size(), [&](size_t i) {
        if (jobs[i].sheet->Draw(jobs[i].picture))
            jobs[i].sheet->Finish(jobs[i].folder);
    });
}

void TakePage(const fs::path& cached, const fs::path& file)
{
    if (fs::exists(file))
        return;
    WriteAtomically(file, [&](const fs::path& unfinished) {
        std::error_code otherDisk;
        fs::create_hard_link(cached, unfinished, otherDisk);
        return !otherDisk || fs::copy_file(cached, unfinished);
    });
}

// The sheets of an atlas become one index; pages that nothing needs any more go.
void Assemble(const std::vector<Sheet>& sheets, const fs::path& cache, const fs::path& out)
{
    fs::create_directories(out);
    std::map<std::string, Json> atlases;
    std::set<fs::path> wanted;
    for (const Sheet& sheet : sheets) {
        const fs::path index = cache / (GetStem(sheet) + ".json");
        const Json part = Json::parse(std::ifstream(index));
        fs::last_write_time(index, fs::file_time_type::clock::now()); // it is still in use
        Json& atlas = atlases[sheet.atlas];
        const size_t firstPage = atlas["pages"].size();
        for (const Json& page : part["pages"]) {
            const std::string file = page["file"];
            TakePage(cache / file, out / file);
            wanted.insert(file);
            atlas["pages"].push_back(page);
        }
        for (const auto& [name, sprite] : part["sprites"].items()) {
            if (atlas["sprites"].contains(name))
                throw std::runtime_error(fmt::format("the atlas {1} contains {0} twice", name, sheet.atlas));
            atlas["sprites"][name] = sprite;
            atlas["sprites"][name]["page"] = sprite["page"].get<size_t>() + firstPage;
        }
    }
    for (const auto& [name, atlas] : atlases) {
        WriteAtomically(out / (name + ".json"),
                        [&](const fs::path& file) { return (std::ofstream(file) << atlas).good(); });
        wanted.insert(name + ".json");
    }
    for (const fs::directory_entry& entry : fs::directory_iterator(out))
        if (!wanted.contains(entry.path().filename()))
            fs::remove(entry.path());
}

// Forgets sheets that no build has used for a while: first the index, so that no half of one is ever found.
void CleanUp(const fs::path& cache)
{
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::days(30);
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(cache))
        files.push_back(entry.path());
    for (const fs::path& index : files) {
        if (index.extension() != ".json" || fs::last_write_time(index) > oldest)
            continue;
        fs::remove(index);
        for (const fs::path& page : files)
            if (page.filename().string().starts_with(index.stem().string() + "-"))
                fs::remove(page);
    }
}

void PackAll(const fs::path& drawings, const fs::path& out)
{
    const fs::path cache = FindCache(drawings / "cache");
    const std::vector<Sheet> sheets = ReadSheets(drawings);
    DrawMissing(sheets, cache);
    for (const Scale& scale : Scales) {
        Assemble(sheets, cache / scale.folder, out / scale.folder);
        CleanUp(cache / scale.folder);
    }
}

} // namespace

} // namespace lantern

int main(int count, char** values)
{
    const std::vector<std::string> words(values + 1, values + count);
    try {
        if (words.size() == 3 && words[0] == "pack") {
            lantern::PackAll(words[1], words[2]);
            return 0;
        }
    } catch (const std::exception& error) {
        std::cerr << "atlas: " << error.what() << '\n';
        return 1;
    }
    std::cerr << "Usage: atlas pack DRAWINGS OUT\n";
    return 2;
}
