/*
 * Shows one of two texts in the same window: the licence, or the options of the command line. The
 * constructor builds the version line that both begin with and hands it to ShowLicense or
 * ShowOptions, each of which hides the widget that the other one fills. The place and size of the
 * window are restored at the start and saved by the destructor under one key, so both kinds share
 * them.
 */
#include "qt/dialogs/help_message_dialog.h"

#include "foundation/version.h"
#include "node/license.h"
#include "qt/kit/look.h"
#include "qt/kit/windows.h"
#include "qt/models/windows_layer.h"
#include "ui_help_message_dialog.h"

#include <QStringList>
#include <QSysInfo>

namespace {

const QString kGeometryKey = "nHelpMessageDialogWindow";

// The help of the console as a table for each group. There, a group is a line at the margin, an option has two blanks
// before it, and what it does, more.
QString MakeTables(const QString& help)
{
    // A heading closes the table before it and opens the next. The caller must therefore put an
    // opening table tag in front, and the last table is closed at the end.
    QString html;
    for (const QString& line : help.split('\n', Qt::SkipEmptyParts)) {
        // Without escaping, the "<cmd>" of "-alertnotify=<cmd>" would be taken for a tag and
        // vanish.
        const QString text = line.trimmed().toHtmlEscaped();
        // The row is left open after its first cell, so that the description lines which follow,
        // however many, run together in the second.
        if (line.startsWith("  -"))
            html += "<tr><td width='35%' style='white-space: nowrap'>" + text + "</td><td>";
        else if (line.startsWith("   "))
            html += text + ' ';
        else
            html += "</table><p><b>" + text + "</b></p><table width='100%' cellpadding='2'>";
    }
    return html + "</table>";
}

} // namespace

HelpMessageDialog::HelpMessageDialog(QWidget* parent, bool fAbout)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::HelpMessageDialog>())
{
    ui->setupUi(this);
    ui->graphic->setPixmap(LoadPicture(":/images/about"));
    GUIUtil::restoreWindowGeometry(kGeometryKey, size(), this);
    const QString version = tr("Varnex Core") + ' ' + tr("version") + ' ' +
                            QString::fromStdString(FormatClientVersion()) + ' ' +
                            tr("(%1-bit)").arg(QSysInfo::WordSize);
    if (fAbout)
        ShowLicense(version);
    else
        ShowOptions(version);
}

HelpMessageDialog::~HelpMessageDialog()
{
    GUIUtil::saveWindowGeometry(kGeometryKey, this);
}

void HelpMessageDialog::ShowLicense(const QString& version)
{
    setWindowTitle(tr("About Varnex Core"));
    // Escaped before the breaks are put in, or they would be shown as text. Single line ends
    // become blanks in HTML, so just the empty lines between paragraphs need a break.
    QString license = QString::fromStdString(BuildAboutLicenseText()).toHtmlEscaped();
    license.replace("\n\n", "<br><br>");
    ui->aboutMessage->setText(version + "<br><br>" + license);
    ui->helpMessage->hide();
}

void HelpMessageDialog::ShowOptions(const QString& version)
{
    setWindowTitle(tr("Command-line options"));
    const QString usage = tr("Usage:") + "<br>varnex-qt [" + tr("command-line options") + ']';
    ui->helpMessage->setHtml("<p>" + version + "</p><p>" + usage + "</p><table>" +
                             MakeTables(QString::fromStdString(BuildWindowsHelpText())));
    ui->scrollArea->hide();
}
