/*
 * Runs each change of the wallet's file on the handle that a CSharedHandle keeps open, or else on
 * one opened and closed for it. WriteTogether wraps a change into AllOrNothing and goes the same
 * way.
 */
#include "wallet/wallet_writer.h"

#include "foundation/log.h"
#include "wallet/wallet_database.h"

#include <stdexcept>
#include <utility>

CWalletWriter::CWalletWriter(CWalletDBEnvironment* pEnvironmentIn, std::string strFileIn)
    : pEnvironment(pEnvironmentIn), strFile(std::move(strFileIn))
{}

CWalletWriter::~CWalletWriter() = default;

bool CWalletWriter::WriteRecord(const std::function<bool(CWalletDB&)>& write)
{
    if (!pEnvironment)
        return true;
    // Nothing is closed here: true says that the write went well, not yet that closing did.
    if (pwalletdbShared)
        return write(*pwalletdbShared);
    try {
        CWalletDB db(*pEnvironment, strFile);
        return write(db) && db.Close();
    } catch (const std::runtime_error& error) {
        return ReportError("The wallet cannot be written: %s", error.what());
    }
}

bool CWalletWriter::WriteTogether(const std::function<bool(CWalletDB&)>& write)
{
    return WriteRecord([&write](CWalletDB& db) { return db.AllOrNothing([&] { return write(db); }); });
}

bool CWalletWriter::RewriteFile(std::string_view skipPrefix)
{
    return !pEnvironment || CDB::Rewrite(*pEnvironment, strFile, skipPrefix);
}

CWalletWriter::CSharedHandle::CSharedHandle(CWalletWriter& writerIn) : writer(writerIn)
{
    if (!writer.pEnvironment || writer.pwalletdbShared)
        return;
    try {
        writer.pwalletdbShared = std::make_unique<CWalletDB>(*writer.pEnvironment, writer.strFile);
        fOwner = true;
    } catch (const std::runtime_error&) {
        // Each change will fail to open the file, and say so.
    }
}

bool CWalletWriter::CSharedHandle::Close()
{
    // Gives up ownership first, so that the destructor after an explicit Close does nothing. One
    // that never owned the handle answers true.
    return !std::exchange(fOwner, false) || std::exchange(writer.pwalletdbShared, nullptr)->Close();
}
