#pragma once

#include "qt/kit/recipient.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QString>
#include <QStringList>

#include <memory>
#include <string>

class OptionsModel;
class PaymentRequestPlus;
class QLocalServer;
class QLocalSocket;
class QLockFile;
class QNetworkAccessManager;
class QNetworkReply;
class QSslError;
class QUrl;
class WalletModel;

// Takes what asks for a payment, fills in whom to pay and how much, and hands that to the main window: links
// ("varnex:..."), and payment requests as files or from the server of a shop. They come from the command line, from
// other starts of the program, from the desktop and from the main window.
//
// What comes before uiReady waits for it.
class PaymentServer : public QObject
{
    Q_OBJECT

public:
    // The links and files among the program's arguments. An address or a request in them selects its network, unless it
    // is valid on the selected one. To be called before anything of that network is used.
    static QStringList ipcParseCommandLine(const QStringList& arguments);
    // Of several programs that start at once, one listens before the next looks for it. To be held from before
    // ipcSendCommandLine until after startLocalServer.
    static std::unique_ptr<QLockFile> ipcTakeTurn();
    // Hands them to the program that runs with this data directory and network. False unless it took them all; there
    // may be no such program.
    static bool ipcSendCommandLine(const QStringList& links);

    explicit PaymentServer(const OptionsModel& optionsModelIn, QObject* parent = nullptr);
    ~PaymentServer() override;

    // From now on other starts of the program can hand over what they were given. Does nothing when another program
    // runs here already. False when it fails.
    bool startLocalServer();

    // Once the node runs and the main window can show payments.
    void uiReady();
    // A link, the name of a file, or its "file:" URL.
    void handleURIOrFile(const QString& s);
    // Tells the shop of a payment to its request, once the transaction was sent. Its answer becomes a message.
    void fetchPaymentACK(WalletModel& wallet, const SendCoinsRecipient& recipient, const QByteArray& transaction);

    bool eventFilter(QObject* object, QEvent* event) override;

Q_SIGNALS:
    void receivedPaymentRequest(const SendCoinsRecipient& recipient);
    // What went wrong, or what a shop has to say: plain text, with a MessageBoxStyle.
    void message(const QString& title, const QString& message, unsigned int style);

private:
    void handleURIConnection();
    void ReadLink(QLocalSocket& connection);
    void HandleLink(const QString& link);
    void FollowLink(const QString& target);
    void HandleFile(const QString& filename);
    void handlePaymentACK(const QString& paymentACKMsg); // what the shop says, as plain text

    // ---- Payment requests (payment_server_requests.cpp)

    // False when there is no plain file of this name that holds a request. The reason is logged.
    static bool readPaymentRequestFromFile(const QString& filename, PaymentRequestPlus& request);
    // Whether a stranger may have us ask there.
    static bool IsWebAddress(const QUrl& url);
    // Makes the network manager, which goes through the node's proxy.
    void initNetManager();
    // Downloads it. What comes of it is a signal.
    void fetchRequest(const QUrl& url);
    void PostPayment(const QUrl& url, const std::string& strPayment);

    // Takes the address and what its server has answered.
    using Handler = void (PaymentServer::*)(const QUrl& url, const QByteArray& body);
    void TakeRequest(const QUrl& url, const QByteArray& body);
    void TakePaymentACK(const QUrl& url, const QByteArray& body);
    // The handler gets the whole answer. If there is none, or one that is too large, the user is told.
    void Receive(QNetworkReply* reply, Handler handler);
    // Then the user is told that, and nothing else will come of it.
    bool IsTooLarge(QNetworkReply* reply);
    void netRequestFinished(QNetworkReply* reply, Handler handler);
    void reportSslErrors(const QList<QSslError>& errs);
    // What a server has done wrong. Who has just paid it would think that he has not, and pay again: he is told.
    void TellOfServer(const QString& title, const QString& text, bool fPaid);

    // Checks a request and fills in `recipient`. False when it is refused, which the user is told.
    bool processPaymentRequest(const PaymentRequestPlus& request, SendCoinsRecipient& recipient);

    const OptionsModel& optionsModel;
    bool saveURIs = true;
    QStringList savedPaymentRequests;
    QLocalServer* uriServer = nullptr;           // null when another program has the name
    QNetworkAccessManager* netManager = nullptr; // from uiReady on
};
