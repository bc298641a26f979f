/*
 * Keeps the process-wide store of root certificates against which the signers of payment requests
 * are checked. LoadRootCAs replaces the store, then takes the certificates that FindRoots gets
 * from the system or a file and lets AddRoot put in those that are valid now. getCertStore lends
 * out the same store, so a pointer from it holds only until the next LoadRootCAs.
 */
#include "qt/requests/root_certificates.h"

#include "foundation/options.h"
#include "qt/requests/openssl_pointers.h"

#include <QDateTime>
#include <QDebug>
#include <QFile>
#include <QList>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <openssl/crypto.h>

#include <string>

namespace {

COpenSSLPointer<X509_STORE>& TheStore()
{
    // The library ends itself at the end of the program. What it began before goes after this.
    static COpenSSLPointer<X509_STORE> store((OPENSSL_init_crypto(0, nullptr), nullptr));
    return store;
}

QList<QSslCertificate> FindRoots(const std::string& strPath)
{
    if (strPath == "-system-")
        return QSslConfiguration::systemCaCertificates();
    const QList<QSslCertificate> roots = QSslCertificate::fromPath(QFile::decodeName(strPath.c_str()));
    // All that the file holds goes to Qt, before AddRoot sorts out what has expired. A file that
    // cannot be read gives Qt an empty list.
    QSslConfiguration web = QSslConfiguration::defaultConfiguration();
    web.setCaCertificates(roots);
    QSslConfiguration::setDefaultConfiguration(web);
    return roots;
}

bool AddRoot(X509_STORE& store, const QSslCertificate& cert, const QDateTime& now)
{
    if (now < cert.effectiveDate() || now > cert.expiryDate() || cert.isBlacklisted())
        return false;
    // DER is the form that both libraries know. The store takes its own reference, so `decoded`
    // may let go on return.
    const COpenSSLPointer<X509> decoded = DecodeCertificate(cert.toDer());
    return decoded && X509_STORE_add_cert(&store, decoded.get()) == 1;
}

void ReportInvalidCertificate(const QSslCertificate& cert)
{
    qDebug() << "ReportInvalidCertificate: Payment server found an invalid certificate: " << cert.serialNumber()
             << cert.subjectInfo(QSslCertificate::CommonName)
             << cert.subjectInfo(QSslCertificate::DistinguishedNameQualifier)
             << cert.subjectInfo(QSslCertificate::OrganizationalUnitName);
}

} // namespace

void LoadRootCAs(X509_STORE* store)
{
    TheStore().reset(store ? store : X509_STORE_new());
    const std::string strPath = GetArgString("-rootcertificates", "-system-");
    // A store that was given is complete, and with an empty path the new one stays empty.
    if (store || strPath.empty())
        return;
    const QDateTime now = QDateTime::currentDateTimeUtc();
    int nLoaded = 0;
    for (const QSslCertificate& cert : FindRoots(strPath)) {
        if (AddRoot(*TheStore(), cert, now))
            ++nLoaded;
        else
            ReportInvalidCertificate(cert);
    }
    qInfo("PaymentServer::LoadRootCAs : Loaded %d root certificates", nLoaded);
}

X509_STORE* getCertStore()
{
    return TheStore().get();
}
