#include "qt/kit/file_dialogs.h"

#include <QDir>
#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

QString FolderToShow(const QString& folder)
{
    if (!folder.isEmpty())
        return folder;
    // One that is missing would be taken for the name of a file.
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QDir(documents).exists() ? documents : QDir::homePath();
}

// "dat" of "Wallet Data (*.dat)"
QString SuffixOf(const QString& filter)
{
    return QRegularExpression(R"(\(\*\.([^ )]+))").match(filter).captured(1);
}

} // namespace

QString GUIUtil::getSaveFileName(QWidget* parent, const QString& caption, const QString& folder, const QString& filter)
{
    QFileDialog dialog(parent, caption, FolderToShow(folder), filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // Dialogs of the desktop ask about the name as it was typed, and the suffix comes later: "old" would replace
    // "old.dat" without a question.
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setDefaultSuffix(SuffixOf(dialog.selectedNameFilter()));
    QObject::connect(&dialog, &QFileDialog::filterSelected,
                     [&dialog](const QString& selected) { dialog.setDefaultSuffix(SuffixOf(selected)); });
    if (dialog.exec() != QDialog::Accepted)
        return {};
    return QDir::toNativeSeparators(dialog.selectedFiles().value(0));
}

QString GUIUtil::getOpenFileName(QWidget* parent, const QString& caption, const QString& folder, const QString& filter)
{
    return QDir::toNativeSeparators(QFileDialog::getOpenFileName(parent, caption, FolderToShow(folder), filter));
}
