/*
 * Builds the options form, loads it from the model through a QDataWidgetMapper and writes it back
 * only when OK is accepted. The constructor sets up fields, lists and signals; setModel() then
 * maps and loads the values, and only after that connects the restart warnings. FindProxyFault()
 * judges the proxy fields, and doProxyIpChecks() turns its answer into the status text and the
 * state of the OK button. That enabled state is also the memory of whether a proxy fault is being
 * shown, and several methods read it. Store() is the one path to the model's rows, while Cancel
 * and a confirmed reset leave the mapper unsubmitted.
 */
#include "qt/dialogs/options_dialog.h"

#include "foundation/shutdown.h"
#include "qt/kit/desktop.h"
#include "qt/kit/units.h"
#include "qt/kit/windows.h"
#include "qt/models/options_model.h"
#include "sockets/host_names.h"
#include "ui_options_dialog.h"

#include <QDataWidgetMapper>
#include <QDir>
#include <QIntValidator>
#include <QLocale>
#include <QMessageBox>
#include <QThread>
#include <QValidator>

#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

namespace {

const QString kGeometryKey = "nOptionsDialogWindow";
constexpr int kWarningTime = 10'000; // milliseconds

// Numeric ones: asking for a name takes time, and tells others of the proxy.
std::optional<CNetworkAddress> ParseAddress(const QString& text)
{
    // At most one address is asked for, and success is taken to mean that there is one to return.
    std::vector<CNetworkAddress> addresses;
    if (!ResolveHostAddresses(text.toStdString(), addresses, 1, false))
        return {};
    return addresses[0];
}

class CAddressValidator : public QValidator
{
public:
    using QValidator::QValidator;
    // Serves as the check validator of the address field, not as its input validator: QLineEdit
    // refuses a key that leads to Invalid, so a half-typed address could not be entered.
    State validate(QString& input, int&) const override { return ParseAddress(input) ? Acceptable : Invalid; }
};

// "Deutsch (de)", "português - Brasil (pt_BR)"
QString DescribeLanguage(const QString& name)
{
    // QLocale picks a country even for a plain "de", so the country is shown only where the name
    // itself has one after an underscore.
    const QLocale locale(name);
    const QString country = name.contains('_') ? " - " + locale.nativeCountryName() : "";
    return locale.nativeLanguageName() + country + " (" + name + ')';
}

} // namespace

OptionsDialog::OptionsDialog(QWidget* parent, bool fEnableWallet)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::OptionsDialog>()),
      mapper(new QDataWidgetMapper(this))
{
    ui->setupUi(this);
    GUIUtil::restoreWindowGeometry(kGeometryKey, size(), this);
    // With 8 threads in the machine, the lowest value that can be chosen is -8.
    ui->threadsScriptVerif->setMinimum(-QThread::idealThreadCount());
    ui->proxyIp->setCheckValidator(new CAddressValidator(this));
    // A 0 can still be typed, since QIntValidator calls it Intermediate, but hasAcceptableInput()
    // is then false and FindProxyFault() reports the port.
    ui->proxyPort->setValidator(new QIntValidator(1, 65535, this));
    // The cast gives both pointers one type, which the list in braces needs.
    for (QLineEdit* field : {static_cast<QLineEdit*>(ui->proxyIp), ui->proxyPort}) {
        field->installEventFilter(this);
        connect(field, &QLineEdit::textChanged, this, [this] {
            // While OK is enabled, typing is not judged, so nobody is told of a fault halfway
            // through an address. Once it is locked, each change is checked, and OK opens as soon
            // as the text is right.
            if (!ui->okButton->isEnabled())
                doProxyIpChecks();
        });
    }
    ui->statusLabel->setStyleSheet("QLabel { color: red; }");
    statusTime.setSingleShot(true);
    statusTime.setInterval(kWarningTime);
    connect(&statusTime, &QTimer::timeout, ui->statusLabel, &QLabel::clear);
    // removeTab() takes the page out of sight but does not delete it, so the pointers in ui to its
    // fields stay usable for the mapper.
    if (!fEnableWallet)
        ui->tabWidget->removeTab(ui->tabWidget->indexOf(ui->tabWallet));
    // The lists need their entries before setModel() loads the values, or there is nothing to
    // select.
    FillLists();
    // With automatic submission, a field would be stored on leaving it, and Cancel could not take
    // that back.
    mapper->setSubmitPolicy(QDataWidgetMapper::ManualSubmit);
    // Each option is a row of the model, so the mapper's sections must be rows. By default they
    // are columns.
    mapper->setOrientation(Qt::Vertical);

    // toggled, unlike clicked, also comes when the mapper loads a value, so the proxy fields
    // follow the stored settings too.
    connect(ui->connectSocks, &QCheckBox::toggled, this, &OptionsDialog::UpdateProxyFields);
    connect(ui->allowIncoming, &QCheckBox::toggled, this, &OptionsDialog::UpdateProxyFields);
    connect(ui->resetButton, &QPushButton::clicked, this, &OptionsDialog::AskForReset);
    connect(ui->okButton, &QPushButton::clicked, this, &OptionsDialog::Store);
    connect(ui->cancelButton, &QPushButton::clicked, this, &OptionsDialog::reject);
    // A box that already has the loaded state sends no signal, so the first state is set by hand.
    UpdateProxyFields();
}

// Defined here, where Ui::OptionsDialog is a complete type, as the unique_ptr needs to delete it.
OptionsDialog::~OptionsDialog()
{
    GUIUtil::saveWindowGeometry(kGeometryKey, this);
}

void OptionsDialog::FillLists()
{
    // The data of an item is a text such as "5", not a number, and it is this text that gets
    // stored.
    for (int nDigits = 2; nDigits <= 8; ++nDigits)
        ui->digits->addItem(QString::number(nDigits), QString::number(nDigits));
    ui->lang->addItem('(' + tr("default") + ')', QString());
    for (const QString& name : QDir(":/translations").entryList())
        ui->lang->addItem(DescribeLanguage(name), name);
    ui->unit->setModel(new MertuneUnits(this));
    ui->thirdPartyTxUrls->setPlaceholderText("https://example.com/tx/%s");
}

// The order matters: the mappings need the model, toFirst() fills only what is mapped, and the
// warnings come last because loading a value also sends valueChanged.
void OptionsDialog::setModel(OptionsModel* pModel)
{
    model = pModel;
    const QString overridden = model->getOverriddenByCommandLine();
    ui->overriddenByCommandLineLabel->setText(overridden.isEmpty() ? tr("none") : overridden);
    mapper->setModel(model);
    setMapper();
    mapper->toFirst();
    // This notice has no timer running, so it stays until another status replaces it.
    if (model->isRestartRequired())
        ShowStatus(tr("Client restart required to activate changes."));
    ConnectRestartWarnings(); // of what the user does from now on
}

void OptionsDialog::setMapper()
{
    const std::initializer_list<std::pair<QWidget*, OptionsModel::OptionID>> fields = {
        {ui->mertuneAtStartup, OptionsModel::StartAtStartup},
        {ui->threadsScriptVerif, OptionsModel::ThreadsScriptVerif},
        {ui->databaseCache, OptionsModel::DatabaseCache},
        {ui->spendZeroConfChange, OptionsModel::SpendZeroConfChange},
        {ui->coinControlFeatures, OptionsModel::CoinControlFeatures},
        {ui->spinBoxStakeSplitThreshold, OptionsModel::StakeSplitThreshold},
        {ui->mapPortUpnp, OptionsModel::UseUPnP},
        {ui->allowIncoming, OptionsModel::Listen},
        {ui->connectSocks, OptionsModel::UseProxy},
        {ui->proxyIp, OptionsModel::ProxyIP},
        {ui->proxyPort, OptionsModel::ProxyPort},
        {ui->minimizeToTray, OptionsModel::MinimizeToTray},
        {ui->minimizeOnClose, OptionsModel::MinimizeOnClose},
        {ui->digits, OptionsModel::Digits},
        {ui->lang, OptionsModel::Language},
        {ui->unit, OptionsModel::DisplayUnit},
        {ui->thirdPartyTxUrls, OptionsModel::ThirdPartyTxUrls},
        {ui->checkBoxHideZeroBalances, OptionsModel::HideZeroBalances},
        {ui->showMasternodesTab, OptionsModel::ShowMasternodesTab},
    };
    for (const auto& [field, row] : fields)
        mapper->addMapping(field, row);
}

// Check boxes use clicked, which only the user causes. The signals of the other fields also come
// when code sets a value.
void OptionsDialog::ConnectRestartWarnings()
{
    for (const QSpinBox* field : {ui->databaseCache, ui->threadsScriptVerif})
        connect(field, qOverload<int>(&QSpinBox::valueChanged), this, &OptionsDialog::showRestartWarning);
    for (const QCheckBox* field :
         {ui->showMasternodesTab, ui->spendZeroConfChange, ui->allowIncoming, ui->connectSocks})
        connect(field, &QCheckBox::clicked, this, &OptionsDialog::showRestartWarning);
    for (const QValueComboBox* field : {ui->lang, ui->digits})
        connect(field, &QValueComboBox::valueChanged, this, &OptionsDialog::showRestartWarning);
    connect(ui->thirdPartyTxUrls, &QLineEdit::textChanged, this, &OptionsDialog::showRestartWarning);
}

bool OptionsDialog::eventFilter(QObject* object, QEvent* event)
{
    // The filter only watches: the event goes on to the field, which does its own work on losing
    // the focus.
    if (event->type() == QEvent::FocusOut)
        doProxyIpChecks();
    return QDialog::eventFilter(object, event);
}

// Switching the proxy off also ends its fault, since FindProxyFault() then returns an empty text
// and the check at the end enables OK again.
void OptionsDialog::UpdateProxyFields()
{
    const bool fProxy = ui->connectSocks->isChecked();
    ui->proxyIp->setEnabled(fProxy);
    ui->proxyPort->setEnabled(fProxy);
    ui->incomingNote->setVisible(fProxy && ui->allowIncoming->isChecked());
    doProxyIpChecks();
}

QString OptionsDialog::FindProxyFault() const
{
    if (!ui->connectSocks->isChecked())
        return {};
    // Three steps, from form to meaning: the text must read as a numeric address, the port must be
    // in range, and the address must be one that IsValid() accepts.
    const std::optional<CNetworkAddress> address = ParseAddress(ui->proxyIp->text());
    if (!address)
        return tr("The supplied proxy address is invalid.");
    if (!ui->proxyPort->hasAcceptableInput())
        return tr("The supplied proxy port is invalid.");
    return address->IsValid() ? QString() : tr("The supplied proxy settings are invalid.");
}

void OptionsDialog::doProxyIpChecks()
{
    const QString fault = FindProxyFault();
    // Uses the old state of OK, so it must come before setEnabled(). Without a fault, the status
    // is cleared only if OK was locked, that is, if it showed a fault; a restart notice is left
    // alone.
    if (!fault.isEmpty() || !ui->okButton->isEnabled())
        ShowStatus(fault);
    ui->okButton->setEnabled(fault.isEmpty());
}

void OptionsDialog::ShowStatus(const QString& text)
{
    // A timer still running for an older text would clear the new one too early: after a warning
    // at 0 s, a fault shown at 4 s would be gone at 10 s.
    statusTime.stop();
    ui->statusLabel->setText(text);
}

void OptionsDialog::showRestartWarning()
{
    if (!ui->okButton->isEnabled())
        return; // the proxy's fault is more urgent
    ShowStatus(tr("This change would require a client restart."));
    // Must follow ShowStatus(), which stops the timer.
    statusTime.start();
}

void OptionsDialog::AskForReset()
{
    const QString question = tr("Client restart required to activate changes.") + "<br><br>" +
                             tr("Client will be shutdown, do you want to proceed?");
    // Cancel is the default button, so Enter alone resets nothing.
    if (QMessageBox::question(this, tr("Confirm options reset"), question, QMessageBox::Yes | QMessageBox::Cancel,
                              QMessageBox::Cancel) != QMessageBox::Yes)
        return;
    model->Reset();
    RequestShutdown();
    // Closes without submitting, so the values still in the form do not overwrite the reset ones.
    reject();
}

void OptionsDialog::Store()
{
    // Enter comes here without leaving the field. With a bad proxy, no start would succeed any more.
    doProxyIpChecks();
    if (!ui->okButton->isEnabled())
        return;
    // Read before submit(), because the mapper may refill the box from the model once the model
    // reports a change.
    const bool fStartAtLogin = ui->mertuneAtStartup->isChecked();
    mapper->submit();
    // The desktop itself is asked whether the wish was fulfilled. If not, the dialog stays open
    // with a message, though the other settings have already been submitted.
    if (fStartAtLogin == GUIUtil::GetStartOnSystemStartup())
        accept();
    else
        ShowStatus(tr("The start at login could not be changed."));
}
