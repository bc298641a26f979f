/*
 * Writes small tables to a temporary folder and compares the bytes of the file, first for the
 * format and then for failures that must leave the old file as it was.
 */
#include "foundation/files.h"
#include "qt/kit/csv_writer.h"
#include "support/full_disk.h"
#include "support/temporary_directory.h"

#include <QStandardItemModel>
#include <gtest/gtest.h>

namespace {

struct CsvFile : testing::Test
{
    CsvFile()
    {
        // The columns use different roles, so a mixed-up role would show as an empty field.
        writer.addColumn("Label", 0, Qt::DisplayRole);
        writer.addColumn("Note", 1, Qt::UserRole);
    }
    std::string Written() const
    {
        std::string text;
        EXPECT_TRUE(writer.write());
        EXPECT_TRUE(ReadWholeFile(path, text));
        return text;
    }

    const CTemporaryDirectory directory;
    // The members build on each other in this order: folder, path, writer.
    const boost::filesystem::path path = directory / "export.csv";
    CSVModelWriter writer{QString::fromStdString(path.string())};
    QStandardItemModel model{2, 2};
};

} // namespace

TEST_F(CsvFile, HasOneQuotedFieldForEachValue)
{
    EXPECT_EQ(Written(), "\"Label\",\"Note\"\n");
    model.setItem(0, 0, new QStandardItem(QString::fromUtf8("5\" wide, Käse")));
    model.setData(model.index(1, 1), "two\nlines", Qt::UserRole);
    writer.setModel(&model);
    // Cells without data still give an empty pair of quotes, so each line keeps two fields.
    EXPECT_EQ(Written(), "\"Label\",\"Note\"\n\"5\"\" wide, Käse\",\"\"\n\"\",\"two\nlines\"\n");
}

TEST_F(CsvFile, IsNoSuccessOnAFullDisk)
{
    const std::string strBefore = Written();
    writer.setModel(&model);
    {
        // The old file has 15 bytes; with two rows of empty fields the new text has 27.
        const CFullDisk disk(strBefore.size());
        EXPECT_FALSE(writer.write());
    }
    std::string text;
    EXPECT_TRUE(ReadWholeFile(path, text));
    EXPECT_EQ(text, strBefore);
    EXPECT_FALSE(CSVModelWriter(QString::fromStdString((directory / "missing/export.csv").string())).write());
}
