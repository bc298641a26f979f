/*
 * Settles where the data directory is, with a dialog if need be. The choice goes from "-datadir"
 * to the remembered folder and then to the default, and an accepted folder is created before it is
 * remembered. In the dialog, a change of the path turns OK off and has the path looked at in a
 * separate thread. The report returns to the window, which shows it and turns OK on if the path
 * will do. The flag fChecking keeps this to one look at a time.
 */
#include "qt/dialogs/intro.h"

#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "qt/kit/desktop.h"
#include "qt/models/worker.h"
#include "ui_intro.h"

#include <QDir>
#include <QFileDialog>
#include <QIcon>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QSettings>
#include <QThread>
#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <cstdint>
#include <utility>

namespace {

// Decimal gigabytes, and the division rounds down: 1,999,999,999 bytes count as 1 GB, and
// 999,999,999 as 0, which is too little.
constexpr uint64_t kBytesPerGB = 1'000'000'000;
constexpr uint64_t kNeededGB = 1;
const QString kWarning = "QLabel { color: #800000 }";

QString DefaultDataDirectory()
{
    return GUIUtil::pathToQString(GetDefaultDataDirectory());
}

// False after telling the user that it cannot be.
bool Create(const QString& path)
try {
    // Can still fail for a path that was reported as New: with "/a" there and "/a/two" missing,
    // "/a/two/levels" passes the check, but its parent is not made here.
    CreateDirectoryIfMissing(GUIUtil::qstringToPath(path));
    return true;
} catch (const boost::filesystem::filesystem_error&) {
    const QString text = Intro::tr("Error: Specified data directory \"%1\" cannot be created.").arg(path);
    QMessageBox::critical(nullptr, Intro::tr("Varnex Core"), text);
    return false;
}

} // namespace

// What would become of a data directory there.
struct Intro::PathReport
{
    enum
    {
        // New means that the path is missing but the nearest thing above it is a folder. NoFolder
        // is a path that exists as something else. Unusable is a relative path, one that lies
        // below a file, or one that the file system reports an error for.
        New,
        Folder,
        NoFolder,
        Unusable
    } kind = Unusable;
    uint64_t nFreeBytes = 0;

    // The disk may be slow to answer.
    static PathReport Make(const boost::filesystem::path& path)
    try {
        if (!path.is_absolute())
            return {}; // it would be another folder after a start from elsewhere
        boost::filesystem::path existing = path;
        // Climbs to the nearest part that exists. For "/data/a/b" with just "/data" there, it
        // stops at "/data", whose disk is the one to ask for free space, as the path itself has
        // none yet.
        while (existing.has_parent_path() && !exists(existing))
            existing = existing.parent_path();
        const bool fFolder = is_directory(existing);
        // No climbing was needed, so the path itself is there.
        if (existing == path)
            return {fFolder ? Folder : NoFolder, space(existing).available};
        return {fFolder ? New : Unusable, space(existing).available};
    } catch (const boost::filesystem::filesystem_error&) {
        return {};
    }
};

bool Intro::chooseDataDirectory()
{
    if (!GetArgString("-datadir", "").empty())
        return true;
    QSettings settings;
    QString path = settings.value("strDataDir", DefaultDataDirectory()).toString();
    boost::system::error_code ignored;
    // With an error code this does not throw. A folder that cannot be looked at counts as missing,
    // and the user is asked.
    if (!exists(GUIUtil::qstringToPath(path), ignored) || GetArgFlag("-choosedatadir", false)) {
        Intro intro;
        intro.showDataDirectory(path);
        // The same dialog comes back with the text as typed when the folder could not be made.
        do {
            if (intro.exec() != Accepted)
                return false;
            path = intro.dataDirectoryText();
        } while (!Create(path));
        // Stored after the folder has been made, so cancelling or failing leaves the earlier
        // setting alone.
        settings.setValue("strDataDir", path);
    }
    // The default stays unsaid, so that the configuration file there may name another one.
    if (path != DefaultDataDirectory())
        SetArgIfUnset("-datadir", GUIUtil::qstringToPath(path).string());
    return true;
}

Intro::Intro()
    : QDialog(nullptr, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::Intro>())
{
    ui->setupUi(this);
    setWindowIcon(QIcon(":/icons/mertune"));
    ui->sizeWarningLabel->setText(ui->sizeWarningLabel->text().arg(kNeededGB));
    // The signal clicked comes from the user alone, so the setChecked calls in showDataDirectory
    // do not lead back here. The two below use toggled, because the field and its button must
    // follow the choice however it was made.
    connect(ui->dataDirDefault, &QRadioButton::clicked, this, [this] { showDataDirectory(DefaultDataDirectory()); });
    connect(ui->dataDirCustom, &QRadioButton::toggled, ui->dataDirectory, &QWidget::setEnabled);
    connect(ui->dataDirCustom, &QRadioButton::toggled, ui->ellipsisButton, &QWidget::setEnabled);
    // OK goes off at once, so that a path nobody has looked at yet cannot be accepted.
    connect(ui->dataDirectory, &QLineEdit::textChanged, this, [this] {
        ui->buttonBox->button(QDialogButtonBox::Ok)->setEnabled(false);
        CheckPath();
    });
    connect(ui->ellipsisButton, &QPushButton::clicked, this, [this] {
        const QString folder =
            QFileDialog::getExistingDirectory(this, tr("Choose data directory"), dataDirectoryText());
        if (!folder.isEmpty())
            ui->dataDirectory->setText(QDir::toNativeSeparators(folder));
    });
}

Intro::~Intro() = default;

QString Intro::dataDirectoryText() const
{
    return ui->dataDirectory->text();
}

void Intro::showDataDirectory(const QString& path)
{
    const bool fDefault = path == DefaultDataDirectory();
    ui->dataDirDefault->setChecked(fDefault);
    ui->dataDirCustom->setChecked(!fDefault);
    // The change of text starts the first check, which is why the buttons need no call of their
    // own.
    ui->dataDirectory->setText(path);
}

// One path at a time, however fast the user types. The last text is the one that counts. Nobody waits for the thread: a
// disk may never answer. It is none of the node's, since those write to the log, which lies in the data directory.
void Intro::CheckPath()
{
    if (std::exchange(fChecking, true))
        return;
    const QString path = dataDirectoryText();
    const auto tell = [this, path](const PathReport& report) {
        // Cleared first, or the CheckPath below would return at once and OK would stay off.
        fChecking = false;
        // If the user types "/a", "/ab" and "/abc" during the first check, the report on "/a" is
        // dropped and "/abc" is checked next. "/ab" is never looked at.
        if (path == dataDirectoryText())
            ShowReport(report);
        else
            CheckPath();
    };
    // The dialog may be closed before the disk answers, and tell holds a bare pointer to it. The
    // QPointer, which becomes null then, goes along for that reason. The path is a copy, since the
    // thread must not read the field.
    auto* const thread = QThread::create([intro = QPointer<QObject>(this), path, tell] {
        // The report is made here in the thread, while the inner lambda is being built. Just the
        // call of tell, which touches widgets, is passed on to the windows.
        CallInWindows(intro, [report = PathReport::Make(GUIUtil::qstringToPath(path)), tell] { tell(report); });
    });
    // The thread has no parent: destroying a QThread that still runs would end the program, so it
    // must be able to outlive the dialog.
    connect(thread, &QThread::finished, thread, &QObject::deleteLater);
    thread->start();
}

void Intro::ShowReport(const PathReport& report)
{
    const bool fError = report.kind == PathReport::NoFolder || report.kind == PathReport::Unusable;
    QString text;
    switch (report.kind) {
    case PathReport::New:
        text = tr("A new data directory will be created.");
        break;
    case PathReport::Folder:
        text = tr("Directory already exists. Add %1 if you intend to create a new directory here.")
                   .arg("<code>" + QDir::toNativeSeparators("/") + tr("name") + "</code>");
        break;
    case PathReport::NoFolder:
        text = tr("Path already exists, and is not a directory.");
        break;
    case PathReport::Unusable:
        text = tr("Cannot create data directory here.");
        break;
    }
    ui->errorMessage->setStyleSheet(fError ? kWarning : "");
    ui->errorMessage->setText(fError ? tr("Error") + ": " + text : text);

    const uint64_t nFreeGB = report.nFreeBytes / kBytesPerGB;
    const bool fEnough = nFreeGB >= kNeededGB;
    QString space = tr("%1 GB of free space available").arg(nFreeGB);
    if (!fEnough)
        space += ' ' + tr("(of %1 GB needed)").arg(kNeededGB);
    ui->freeSpace->setStyleSheet(fEnough ? "" : kWarning);
    ui->freeSpace->setText(fError ? "" : space + '.');

    // Too little space is a warning and does not keep the user from going on.
    ui->buttonBox->button(QDialogButtonBox::Ok)->setEnabled(!fError);
    // A longer message may wrap onto more lines. The window grows for it but does not shrink back.
    resize(width(), std::max(height(), layout()->totalHeightForWidth(width())));
}
