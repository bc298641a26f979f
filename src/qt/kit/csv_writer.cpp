/*
 * Builds the whole table as one text in memory, a title line and then a line for each row, and
 * hands it to WriteWholeFile() in a single call.
 */
#include "qt/kit/csv_writer.h"

#include "foundation/files.h"
#include "qt/kit/desktop.h"

#include <QAbstractItemModel>

#include <string>

std::string BuildCsvLine(const QStringList& fields)
{
    QString line;
    // Each field is quoted, so commas and line breaks need no special case; a quote inside is
    // doubled, as in "5"" wide".
    for (QString field : fields)
        line += (line.isEmpty() ? "\"" : ",\"") + field.replace('"', "\"\"") + '"';
    return (line + '\n').toStdString();
}

bool CSVModelWriter::write() const
{
    QStringList fields;
    for (const Column& column : columns)
        fields << column.title;
    std::string text = BuildCsvLine(fields);
    for (int nRow = 0; model && nRow < model->rowCount(); ++nRow) {
        fields.clear();
        for (const Column& column : columns)
            fields << model->index(nRow, column.column).data(column.role).toString();
        text += BuildCsvLine(fields);
    }
    return WriteWholeFile(GUIUtil::qstringToPath(filename), text);
}
