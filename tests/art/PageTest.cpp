/*
 * Saves a 300 by 7 bitmap as a page and compares the loaded copy, then expects LoadPage to give
 * nothing for a truncated, a foreign and a missing file.
 */
#include "engine/draw/formats/Page.h"

#include "../core/TempFolder.h"

#include <fstream>
#include <gtest/gtest.h>

namespace lantern {

TEST(Page, RoundTripsAndRejectsDamagedFiles)
{
    const TempFolder folder;
    const std::filesystem::path file = folder.path / "test.page";
    Bitmap bitmap(300, 7);
    // The odd factor keeps the 2100 values distinct modulo 2^32, so a misplaced pixel shows.
    for (size_t i = 0; i < bitmap.pixels.size(); ++i)
        bitmap.pixels[i] = static_cast<uint32_t>(i * 2654435761u);
    ASSERT_TRUE(SavePage(bitmap, file));

    const std::optional<Bitmap> loaded = LoadPage(file);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->width, 300);
    EXPECT_EQ(loaded->pixels, bitmap.pixels);

    std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    EXPECT_FALSE(LoadPage(file)) << "half a file";
    std::ofstream(file) << "not a page";
    EXPECT_FALSE(LoadPage(file)) << "another file";
    std::filesystem::remove(file);
    EXPECT_FALSE(LoadPage(file)) << "no file";
}

} // namespace lantern
