/*
 * Brings links and file names from the command line, a local socket and desktop events to
 * handleURIOrFile. At the start, ipcParseCommandLine sorts the arguments and may select the
 * network, then ipcSendCommandLine offers them to a program that listens already. Both sides
 * derive the socket's name from the data directory, so that has to be settled before. Until
 * uiReady, what arrives waits in savedPaymentRequests; afterwards it is treated as a link or a
 * file, and a usable payment leaves as receivedPaymentRequest.
 */
#include "qt/tools/payment_server.h"

#include "chaindata/chain_params.h"
#include "foundation/data_directory.h"
#include "foundation/ui_signals.h"
#include "qt/kit/payment_link.h"
#include "qt/models/wallet_model.h"
#include "qt/requests/payment_request.h"
#include "script/address.h"

#include <QDataStream>
#include <QFileInfo>
#include <QFileOpenEvent>
#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QStandardPaths>
#include <QTimer>
#include <QUrl>
#include <QUrlQuery>
#include <QtDebug>
#include <QtEndian>

#include <algorithm>
#include <chrono>
#include <string>
#include <utility>

namespace {

const QString IPC_URI_PREFIX = "varnex:";

constexpr int kHandOffWait = 1'000; // milliseconds, for each step of the sender
constexpr int kTurnWait = 5'000;    // milliseconds, until another start of the program listens
constexpr std::chrono::seconds kMaxHandOffTime{5};
constexpr quint32 kMaxHandOffSize = 1'000'000;

bool IsLink(const QString& text)
{
    return text.startsWith(IPC_URI_PREFIX, Qt::CaseInsensitive);
}

// The programs of a data directory and network meet here, whatever way they were told to it. The folder is the user's
// own: in one for all, others could take the name, and with it the links.
QString ipcServerName()
{
    // The canonical path of a directory that does not exist is empty, so the data directory has to
    // be there by now.
    const QString directory = QFileInfo(QString::fromStdString(GetDataDirectory().string())).canonicalFilePath();
    const QString place = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    // qHash gets no seed here, so sender and listener compute the same number for the same path.
    return (place.isEmpty() ? directory : place) + "/VarnexQt" + QString::number(qHash(directory));
}

// A file that was dropped or chosen on the desktop may come as its URL.
QString FileName(const QString& text)
{
    const QUrl url(text);
    // Made absolute because the program that receives the name may have another working directory.
    return QFileInfo(url.isLocalFile() ? url.toLocalFile() : text).absoluteFilePath();
}

void SelectNetworkOf(const QString& address)
{
    const CEncodedAddress encoded(address.toStdString());
    if (encoded.IsValid())
        return; // networks for tests share their prefixes
    // The first network that accepts the address is taken; if neither does, the selection stays.
    for (const NetworkId network : {NET_MAIN, NET_TESTNET})
        if (encoded.IsValid(ParamsFor(network)))
            return SelectNetworkParams(network);
}

void SelectNetworkNamed(const std::string& strNetwork)
{
    for (const NetworkId network : {NET_MAIN, NET_TESTNET})
        if (ParamsFor(network).GetNetworkName() == strNetwork)
            SelectNetworkParams(network);
}

bool SendLink(const QString& link)
{
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    // ReadLink depends on this layout and sets the same version: "ab" travels as the size 00 00 00
    // 04 and the bytes 00 61 00 62.
    stream.setVersion(QDataStream::Qt_4_0);
    stream << link;

    QLocalSocket connection;
    connection.connectToServer(ipcServerName(), QIODevice::WriteOnly);
    if (!connection.waitForConnected(kHandOffWait))
        return false;
    connection.write(block);
    // One wait may cover only a part of the block. Success means that the bytes were written, not
    // that the link was any good.
    while (connection.bytesToWrite() > 0)
        if (!connection.waitForBytesWritten(kHandOffWait))
            return false;
    return true;
}

} // namespace

// ---- The start of the program

QStringList PaymentServer::ipcParseCommandLine(const QStringList& arguments)
{
    QStringList links;
    for (const QString& argument : arguments) {
        if (argument.startsWith('-'))
            continue;
        if (IsLink(argument)) {
            // Kept even if it does not parse, so that HandleLink can tell the user once there is a
            // window.
            links << argument;
            SendCoinsRecipient recipient;
            if (GUIUtil::parseMertuneURI(argument, &recipient))
                SelectNetworkOf(recipient.address);
        } else if (const QString file = FileName(argument); QFileInfo::exists(file)) {
            links << file;
            PaymentRequestPlus request;
            if (readPaymentRequestFromFile(file, request))
                SelectNetworkNamed(request.getDetails().network());
        } else
            qWarning() << "PaymentServer::ipcSendCommandLine : Payment request file does not exist:" << argument;
    }
    return links;
}

std::unique_ptr<QLockFile> PaymentServer::ipcTakeTurn()
{
    auto turn = std::make_unique<QLockFile>(ipcServerName() + ".lock");
    turn->tryLock(kTurnWait); // better two at once than none
    // QLockFile unlocks when it is destroyed, so the turn lasts as long as the caller keeps this
    // object.
    return turn;
}

bool PaymentServer::ipcSendCommandLine(const QStringList& links)
{
    // For an empty list all_of alone would be true, and a plain start would take its work as done.
    // It stops at the first link that fails; those before it are handed over by then.
    return !links.isEmpty() && std::ranges::all_of(links, SendLink);
}

PaymentServer::PaymentServer(const OptionsModel& optionsModelIn, QObject* parent)
    : QObject(parent), optionsModel(optionsModelIn)
{
    // Qt sends QFileOpenEvent to the application object, so the filter sees these events only if
    // that is the parent.
    if (parent)
        parent->installEventFilter(this);
}

PaymentServer::~PaymentServer() = default;

// ---- What others hand over

bool PaymentServer::startLocalServer()
{
    const QString name = ipcServerName();
    uriServer = new QLocalServer(this);
    connect(uriServer, &QLocalServer::newConnection, this, &PaymentServer::handleURIConnection);
    if (uriServer->listen(name))
        return true;
    if (uriServer->serverError() != QAbstractSocket::AddressInUseError)
        return false;
    // The name belongs to a live program or is a leftover, and only a connection can tell.
    // Removing the name of a live one would cut it off from later starts.
    QLocalSocket other;
    other.connectToServer(name);
    if (other.waitForConnected(kHandOffWait))
        return true; // the node's start tells that it runs already

    // A crash has left the name behind.
    return QLocalServer::removeServer(name) && uriServer->listen(name);
}

void PaymentServer::handleURIConnection()
{
    while (QLocalSocket* const connection = uriServer->nextPendingConnection()) {
        connect(connection, &QLocalSocket::disconnected, connection, &QObject::deleteLater);
        connect(connection, &QLocalSocket::readyRead, this, [this, connection] { ReadLink(*connection); });
        // With the connection as its context, the timer is dropped if the connection is deleted
        // earlier. Otherwise abort() leads to disconnected, and that to deleteLater.
        QTimer::singleShot(kMaxHandOffTime, connection, &QLocalSocket::abort);
    }
}

// A QDataStream has written it: the number of bytes, and a text in UTF-16.
void PaymentServer::ReadLink(QLocalSocket& connection)
{
    // readyRead may come after any part of the message. Peeking consumes nothing, so each call can
    // start again from the first byte until all of it is there.
    const QByteArray size = connection.peek(sizeof(quint32));
    if (size.size() < int{sizeof(quint32)})
        return;
    const auto nSize = qFromBigEndian<quint32>(size.constData());
    // A null QString is written as the size 0xFFFFFFFF and ends here too.
    if (nSize > kMaxHandOffSize)
        return connection.abort();
    if (connection.bytesAvailable() < qint64{sizeof(quint32)} + nSize)
        return;
    QString link;
    QDataStream stream(&connection);
    stream.setVersion(QDataStream::Qt_4_0);
    stream >> link;
    // One connection carries one link. It ends before the link is handled, so no later readyRead
    // can bring a second one.
    connection.abort();
    handleURIOrFile(link);
}

// The desktop opens links and files with the program that runs.
bool PaymentServer::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::FileOpen)
        return QObject::eventFilter(object, event);
    const auto& open = static_cast<const QFileOpenEvent&>(*event);
    // An event for a link has no file name, so the text of its URL is used.
    handleURIOrFile(open.file().isEmpty() ? open.url().toString() : open.file());
    return true;
}

// ---- What they ask for

void PaymentServer::uiReady()
{
    // The order counts: a saved link may start a download, which needs the network manager, and
    // while saveURIs is true handleURIOrFile would only save the link again.
    initNetManager();
    saveURIs = false;
    for (const QString& link : std::exchange(savedPaymentRequests, {}))
        handleURIOrFile(link);
}

void PaymentServer::handleURIOrFile(const QString& s)
{
    if (saveURIs)
        savedPaymentRequests << s;
    else if (IsLink(s))
        HandleLink(s);
    else if (const QString file = FileName(s); QFileInfo::exists(file))
        HandleFile(file);
}

void PaymentServer::HandleLink(const QString& link)
{
    // With an "r" the rest of the link is not used. One layer of encoding is removed, "a%252Fb" to
    // "a%2Fb", which leaves the target a properly encoded URL.
    if (const QUrlQuery query{QUrl(link)}; query.hasQueryItem("r"))
        return FollowLink(query.queryItemValue("r", QUrl::FullyDecoded));
    SendCoinsRecipient recipient;
    if (!GUIUtil::parseMertuneURI(link, &recipient))
        Q_EMIT message(tr("URI handling"),
                       tr("URI cannot be parsed! This can be caused by an invalid VRX address or malformed URI "
                          "parameters."),
                       MSG_ICON_WARNING);
    else if (!WalletModel::validateAddress(recipient.address))
        Q_EMIT message(tr("URI handling"), tr("Invalid payment address %1").arg(recipient.address), MSG_ERROR);
    else
        Q_EMIT receivedPaymentRequest(recipient);
}

// A link may only name where the request itself lies.
void PaymentServer::FollowLink(const QString& target)
{
    // Strict parsing makes a malformed target invalid, where the tolerant mode would repair it
    // into some other address.
    const QUrl url(target, QUrl::StrictMode);
    if (url.isLocalFile())
        return HandleFile(url.toLocalFile());
    if (IsWebAddress(url)) {
        qDebug() << "PaymentServer::handleURIOrFile : fetchRequest(" << url << ")";
        return fetchRequest(url);
    }
    qWarning() << "PaymentServer::handleURIOrFile : Invalid URL:" << url;
    Q_EMIT message(tr("URI handling"), tr("Payment request fetch URL is invalid: %1").arg(target), MSG_ICON_WARNING);
}

void PaymentServer::HandleFile(const QString& filename)
{
    PaymentRequestPlus request;
    SendCoinsRecipient recipient;
    // A refusal in processPaymentRequest has its own message, so only a file that cannot be read
    // is reported here.
    if (!readPaymentRequestFromFile(filename, request))
        Q_EMIT message(
            tr("Payment request file handling"),
            tr("Payment request file cannot be read! This can be caused by an invalid payment request file."),
            MSG_ICON_WARNING);
    else if (processPaymentRequest(request, recipient))
        Q_EMIT receivedPaymentRequest(recipient);
}

void PaymentServer::handlePaymentACK(const QString& paymentACKMsg)
{
    const QString title = tr("Payment acknowledged");
    // A shop may answer without a memo; the title then stands in for the text.
    Q_EMIT message(title, paymentACKMsg.isEmpty() ? title : paymentACKMsg, MSG_MODAL);
}
