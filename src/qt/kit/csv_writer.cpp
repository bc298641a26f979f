#include "qt/kit/csv_writer.h"

#include "foundation/files.h"
#include "qt/kit/desktop.h"

#include <QAbstractItemModel>
#include <QStringList>

#include <string>

namespace {

QString Quote(QString field)
{
    return '"' + field.replace('"', "\"\"") + '"';
}

} // namespace

bool CSVModelWriter::write() const
{
    std::string text;
    const auto AddLine = [&text](const QStringList& fields) { text += (fields.join(',') + '\n').toStdString(); };

    QStringList fields;
    for (const Column& column : columns)
        fields << Quote(column.title);
    AddLine(fields);
    for (int nRow = 0; model && nRow < model->rowCount(); ++nRow) {
        fields.clear();
        for (const Column& column : columns)
            fields << Quote(model->index(nRow, column.column).data(column.role).toString());
        AddLine(fields);
    }
    return WriteWholeFile(GUIUtil::qstringToPath(filename), text);
}
