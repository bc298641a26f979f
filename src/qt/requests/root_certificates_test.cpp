/*
 * Loads root certificates from a file, from nowhere and from the system, and counts what ends up
 * in the store and in Qt's default configuration. The fixture resets the option, Qt's
 * configuration and the store after a test, as all three are global.
 */
#include "foundation/options.h"
#include "qt/requests/root_certificates.h"
#include "support/merchants.h"
#include "support/temporary_directory.h"

#include <QSslCertificate>
#include <QSslConfiguration>
#include <gtest/gtest.h>

#include <fstream>

namespace {

struct RootCertificates : testing::Test, CTemporaryDirectory
{
    ~RootCertificates() override
    {
        argMap.erase("-rootcertificates");
        QSslConfiguration::setDefaultConfiguration(web);
        LoadRootCAs(X509_STORE_new());
    }
    static int Load(const std::string& strPath)
    {
        argMap["-rootcertificates"] = strPath;
        LoadRootCAs();
        return sk_X509_OBJECT_num(X509_STORE_get0_objects(getCertStore()));
    }

    // Taken before the test body runs, so that the destructor can undo what FindRoots sets.
    const QSslConfiguration web = QSslConfiguration::defaultConfiguration();
};

TEST_F(RootCertificates, AreThoseOfTheUsersFile)
{
    const std::string strPath = (path() / "authorities [1].pem").string();
    std::ofstream file(strPath);
    const CTestIdentity one("One"), old("Old", nullptr, true, {-7'200, -3'600}), two("Two");
    for (const CTestIdentity* identity : {&one, &old, &two})
        file << QSslCertificate(QByteArray::fromStdString(identity->Certificate()), QSsl::Der).toPem().toStdString();
    // Closing writes out what is still buffered, before Load reads the file.
    file.close();
    // The validity of `old` ended an hour ago, so two of the three are taken.
    EXPECT_EQ(Load(strPath), 2);
    EXPECT_EQ(QSslConfiguration::defaultConfiguration().caCertificates().size(), 3) << "web servers need them, too";
    EXPECT_EQ(Load(""), 0);
    EXPECT_EQ(Load((path() / "missing.pem").string()), 0);
}

TEST_F(RootCertificates, AreTheSystemsByDefault)
{
    EXPECT_GT(Load("-system-"), 10) << "the package ca-certificates";
}

} // namespace
