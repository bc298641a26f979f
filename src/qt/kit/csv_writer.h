#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

#include <string>

class QAbstractItemModel;

// A line of a file of comma-separated values, in UTF-8.
std::string BuildCsvLine(const QStringList& fields);

// Writes rows of a model, as a view shows them, to a file of comma-separated values in UTF-8.
class CSVModelWriter
{
public:
    explicit CSVModelWriter(const QString& strFilename) : filename(strFilename) {}

    // Not owned. Without a model there are no rows.
    void setModel(const QAbstractItemModel* pModel) { model = pModel; }
    void addColumn(const QString& title, int nColumn, int nRole) { columns.push_back({title, nColumn, nRole}); }

    // Replaces the file once everything is on the disk. False on failure: the old one is still there.
    bool write() const;

private:
    struct Column
    {
        QString title;
        int column;
        int role;
    };

    const QString filename;
    const QAbstractItemModel* model = nullptr;
    QVector<Column> columns;
};
