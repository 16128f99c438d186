// Packs the drawings of tools/art into the sprite atlases that the game loads.
//
//     atlas pack DRAWINGS OUT    writes pages and an index for each atlas to OUT/full and, at half the size, OUT/half
//
// Finished sheets are kept in a cache folder ($LANTERNROAD_CACHE, else ~/.cache/lanternroad), named after a digest of
// their content. So only changed sheets are rendered, and all copies of the project share the others.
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

// The folder name is used in the cache as well as in the output. Both scales of a sheet have the
// same file names, so they can't share a folder.
struct Scale
{
    const char* folder;
    double factor;
};
constexpr std::array Scales{Scale{"full", 1}, Scale{"half", .5}};

fs::path FindCache(const fs::path& fallback)
{
    std::vector<fs::path> folders;
    if (const char* cache = std::getenv("LANTERNROAD_CACHE"))
        folders.push_back(fs::path(cache) / "art");
    if (const char* home = std::getenv("HOME"))
        folders.push_back(fs::path(home) / ".cache/lanternroad/art");
    for (const fs::path& folder : folders) {
        // Receives the error instead of an exception, so that a folder that can't be made just
        // leads to the next candidate.
        std::error_code error;
        fs::create_directories(folder, error);
        if (access(folder.c_str(), W_OK) == 0)
            return folder;
    }
    return fallback;
}

// Calls work(0) to work(count - 1) on all cores. Stops at the first exception, and throws it.
void ParallelFor(size_t count, const std::function<void(size_t)>& work)
{
    std::atomic<size_t> next = 0;
    std::exception_ptr error;
    std::mutex mutex;
    {
        // The standard lets hardware_concurrency() return 0, and without a thread nothing would
        // run. At the end of this block the jthreads join, so all work is over before `error` is
        // read.
        std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
        for (std::jthread& thread : threads)
            thread = std::jthread([&] {
                try {
                    // Each increment hands an index to just one thread, and a thread with a short
                    // item soon takes the next.
                    for (size_t i; (i = next++) < count;)
                        work(i);
                } catch (...) {
                    // Makes the other threads find no further items. Those they have already begun
                    // still run to their end.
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
    // Directories are listed in no fixed order, and Assemble numbers an atlas's pages in the order
    // of its sheets.
    std::ranges::sort(files);
    // Has its full size from the start, so that each thread can fill its own element without
    // moving the others.
    std::vector<Sheet> sheets(files.size());
    ParallelFor(files.size(), [&](size_t i) { sheets[i] = ReadSheet(files[i]); });
    return sheets;
}

void RenderMissing(const std::vector<Sheet>& sheets, const fs::path& cache)
{
    struct Job
    {
        SheetPages* sheet;
        size_t picture;
        fs::path folder;
    };
    // The jobs hold pointers to these objects, which have to stay in place while the vector grows.
    // An object with an atomic member couldn't be moved anyway.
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
    // The pictures of all sheets and scales form one list, so a big sheet is spread over all
    // cores. Whichever thread draws a sheet's last picture also packs and writes it, while the
    // others go on.
    ParallelFor(jobs.size(), [&](size_t i) {
        if (jobs[i].sheet->Draw(jobs[i].picture))
            jobs[i].sheet->Finish(jobs[i].folder);
    });
}

void CopyFromCache(const fs::path& cached, const fs::path& file)
{
    // The name contains the digest of the content, so a file that is already there needs no
    // update.
    if (fs::exists(file))
        return;
    WriteAtomically(file, [&](const fs::path& temporary) {
        std::error_code otherDisk;
        // A link takes no extra space, but fails across file systems, where a copy replaces it. A
        // linked page is the same file as the one in the cache, so it must not be edited in place.
        fs::create_hard_link(cached, temporary, otherDisk);
        return !otherDisk || fs::copy_file(cached, temporary);
    });
}

// Merges the indexes of an atlas's sheets, and deletes pages that are no longer used.
void Assemble(const std::vector<Sheet>& sheets, const fs::path& cache, const fs::path& out)
{
    fs::create_directories(out);
    std::map<std::string, Json> atlases;
    std::set<fs::path> used;
    for (const Sheet& sheet : sheets) {
        const fs::path index = cache / (GetStem(sheet) + ".json");
        const Json sheetIndex = Json::parse(std::ifstream(index));
        fs::last_write_time(index, fs::file_time_type::clock::now()); // keeps it from being deleted
        Json& atlas = atlases[sheet.atlas];
        // Pages are numbered from 0 in each sheet and have to be shifted: if earlier sheets
        // brought 3 pages, page 0 of this one becomes 3. A new atlas starts as a JSON null, whose
        // size is 0.
        const size_t firstPage = atlas["pages"].size();
        for (const Json& page : sheetIndex["pages"]) {
            const std::string file = page["file"];
            CopyFromCache(cache / file, out / file);
            used.insert(file);
            atlas["pages"].push_back(page);
        }
        for (const auto& [name, sprite] : sheetIndex["sprites"].items()) {
            if (atlas["sprites"].contains(name))
                throw std::runtime_error(fmt::format("the atlas {1} contains {0} twice", name, sheet.atlas));
            atlas["sprites"][name] = sprite;
            atlas["sprites"][name]["page"] = sprite["page"].get<size_t>() + firstPage;
        }
    }
    for (const auto& [name, atlas] : atlases) {
        WriteAtomically(out / (name + ".json"),
                        [&](const fs::path& file) { return (std::ofstream(file) << atlas).good(); });
        used.insert(name + ".json");
    }
    // Removes whatever wasn't recorded above, whoever put it there, so the folder must belong to
    // this tool alone. This comes after the new indexes are in place, as the old ones still named
    // these pages.
    for (const fs::directory_entry& entry : fs::directory_iterator(out))
        if (!used.contains(entry.path().filename()))
            fs::remove(entry.path());
}

// Deletes sheets that no build has used for 30 days. The index goes first, so that no build finds an incomplete sheet.
void DeleteOldSheets(const fs::path& cache)
{
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::days(30);
    // Lists the files first, since the loop below deletes from the same folder.
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(cache))
        files.push_back(entry.path());
    for (const fs::path& index : files) {
        // Only the age of the index counts. Assemble renews it with each use, but leaves the dates
        // of the pages alone.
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
    // ReadSheets takes only .json files directly inside `drawings`, so a cache folder in there
    // doesn't disturb it.
    const fs::path cache = FindCache(drawings / "cache");
    const std::vector<Sheet> sheets = ReadSheets(drawings);
    RenderMissing(sheets, cache);
    for (const Scale& scale : Scales) {
        // Has to come before the deletion: it renews the dates of the sheets in use, which might
        // otherwise be removed as too old just when they are needed again.
        Assemble(sheets, cache / scale.folder, out / scale.folder);
        DeleteOldSheets(cache / scale.folder);
    }
}

} // namespace

} // namespace lantern

// Returns 0 on success, 1 when packing failed and 2 for wrong arguments.
int main(int argc, char** argv)
{
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    try {
        if (arguments.size() == 3 && arguments[0] == "pack") {
            lantern::PackAll(arguments[1], arguments[2]);
            return 0;
        }
    } catch (const std::exception& error) {
        std::cerr << "atlas: " << error.what() << '\n';
        return 1;
    }
    std::cerr << "Usage: atlas pack DRAWINGS OUT\n";
    return 2;
}
