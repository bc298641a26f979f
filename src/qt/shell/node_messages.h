#pragma once

#include <QObject>
#include <QPointer>
#include <QString>
#include <boost/signals2/connection.hpp>

#include <functional>
#include <vector>

class QMessageBox;

// Shows what the node has to tell its user. The node's threads may hold cs_main then, so they wait for the answer to a
// question, but only some seconds until an error has been read; and for neither once the shut-down is requested.
//
// Made after the handlers of the console: the last answer counts.
class NodeMessages : public QObject
{
    Q_OBJECT

public:
    NodeMessages();
    ~NodeMessages() override; // closes all boxes

    // An error stays on the screen, also when the node stops meanwhile.
    bool HasUnreadErrors() const;

Q_SIGNALS:
    // For a notice beside the work that the user does.
    void notice(QString title, QString message, unsigned int nStyle);

private:
    void Show(const QString& title, const QString& message, unsigned int nStyle, std::function<void(bool)> answer);
    static bool Tell(const QPointer<NodeMessages>& messages, const std::string& strMessage,
                     const std::string& strCaption, unsigned int nStyle);

    std::vector<QPointer<QMessageBox>> boxes;
    QString strLastRead;
    boost::signals2::scoped_connection connection;
};
