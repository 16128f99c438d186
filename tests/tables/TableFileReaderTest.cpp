/*
 * Checks how TableFileReader unlocks table files with the file "key" beside them, and how it
 * reports files it can't use. The tests write both files into a temporary folder and make a new
 * reader for each step, so a changed key takes effect at once.
 */
#include "tables/TableFileReader.h"

#include "../core/TempFolder.h"
#include "tables/TableRow.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace lantern;

class TableFiles : public testing::Test
{
protected:
    // The stream is a temporary, so the file is closed and complete when the statement ends.
    void Write(const char* name, const std::string& text) { std::ofstream(m_folder.path / name) << text; }
    std::string GetError(const char* table = "Pet")
    {
        try {
            TableFileReader(m_folder.path).LoadTableText(table);
        } catch (const TableError& error) {
            return error.what();
        }
        return "no error";
    }

    const TempFolder m_folder;
};

TEST_F(TableFiles, TablesNeedTheirKey)
{
    Write("key", "0123456789abcdef and more");
    const std::string packed = TableFileReader(m_folder.path).Encrypt("[1, 2]");
    // A fixed result pins the file format: a change to the encryption that still fits its own
    // decryption would fail here.
    EXPECT_EQ(packed, "mh3iSXaC+qx+M2dkOIqkig==");
    Write("Pet", packed);
    EXPECT_EQ(TableFileReader(m_folder.path).LoadTableText("Pet"), "[1, 2]");
    Write("key", "0123456789abcdef"); // further bytes are ignored
    EXPECT_EQ(TableFileReader(m_folder.path).LoadTableText("Pet"), "[1, 2]");
    // This key is long enough to be accepted, so the error comes from the table that was packed
    // with another one.
    Write("key", "another key that is long enough");
    EXPECT_NE(GetError(), "no error");
}

TEST_F(TableFiles, ErrorsNameMissingAndDamagedFiles)
{
    const std::string folder = m_folder.path.string();
    // The key is read first: Pet is missing too, but isn't reported until the key is usable.
    EXPECT_EQ(GetError(), "The table file " + folder + "/key is missing or can't be read.");
    Write("key", "too short");
    EXPECT_EQ(GetError(), "The table key " + folder + "/key is damaged.");
    Write("key", "0123456789abcdef");
    EXPECT_EQ(GetError(), "The table file " + folder + "/Pet is missing or can't be read.");
    Write("Pet", "no Base64!");
    EXPECT_EQ(GetError(), "The table file " + folder + "/Pet is damaged or doesn't fit its key.");
}
