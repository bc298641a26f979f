/*
 * Tests alerts from signed bytes up to what the user is told, with a fixed clock and a test key.
 * Payload makes an alert that is in effect, Signed puts it into the form in which peers send it,
 * and Accept hands it to the map of the fixture. The fixture writes down the kind of each change
 * signalled, so a test can compare both the alerts kept and the notices sent.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "script/key.h"
#include "support/temporary_directory.h"
#include "support/test_keys.h"
#include "validation/alerts.h"

#include <boost/signals2/connection.hpp>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <limits>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The tests move the clock relative to this, and a plain Payload expires 100 seconds later.
constexpr int64_t kNow = 1'600'000'000;

// The upper version has to be set: left at its default of 0, the alert would concern no node with
// a higher protocol version, and no change would be signalled.
CAlertPayload Payload(int nID)
{
    CAlertPayload payload;
    payload.nID = nID;
    payload.nExpiration = kNow + 100;
    payload.nMaxVer = 99'999;
    payload.strStatusBar = "status";
    return payload;
}

// As a peer sends it.
CAlert Signed(const CAlertPayload& payload)
{
    // Only the two byte vectors are filled. The inherited fields keep their defaults until
    // CheckSignature reads them from the bytes.
    CAlert alert;
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << payload;
    alert.vchPayload.assign(stream.begin(), stream.end());
    CKey key;
    key.AssignSecret(ParseHexBytes(kTestAlertSecret), false);
    EXPECT_TRUE(key.SignDer(alert.GetPayloadHash(), alert.vchSignature));
    return alert;
}

class Alerts : public testing::Test
{
protected:
    // The network is chosen before any alert is checked, because CheckSignature takes the public
    // key from its parameters.
    static void SetUpTestSuite() { SelectNetworkParams(NET_REGTEST); }
    Alerts() { SetMockTime(kNow); }
    ~Alerts() override { SetMockTime(0); }

    bool Accept(const CAlertPayload& payload)
    {
        CAlert alert = Signed(payload);
        return alerts.AcceptAlert(alert);
    }
    std::vector<int> Ids() const
    {
        std::vector<int> vIds;
        for (const CAlert& alert : alerts.ListAlerts())
            vIds.push_back(alert.nID);
        // ListAlerts goes by hash, which has nothing to do with the ids, so they are sorted to
        // compare with a fixed list.
        std::ranges::sort(vIds);
        return vIds;
    }

    CAlertMap alerts;
    std::vector<ChangeType> vChanges;
    // Declared after vChanges and therefore destroyed before it, so no signal can reach a vector
    // that is gone.
    const boost::signals2::scoped_connection connection =
        nodeUISignals.AlertChanged.connect([this](const uint256&, ChangeType type) { vChanges.push_back(type); });
};

TEST_F(Alerts, AreBelievedOnlyWithTheirSignature)
{
    CAlert alert = Signed(Payload(5));
    EXPECT_TRUE(alert.IsEmpty());
    CAlert forged = alert;
    // One flipped bit changes the payload's hash, and the signature, left as it was, no longer
    // fits.
    forged.vchPayload.back() ^= 1;
    EXPECT_FALSE(alerts.AcceptAlert(forged));
    EXPECT_TRUE(alerts.AcceptAlert(alert));
    EXPECT_EQ(alerts.FindByHash(alert.GetPayloadHash()).strStatusBar, "status");
    EXPECT_TRUE(alerts.FindByHash(uint256(1)).IsEmpty());

    CAlertPayload payload = Payload(6);
    // The longest comment that is taken. One character more makes Accept throw instead of
    // returning false.
    payload.strComment = std::string(65'536, 'c');
    EXPECT_TRUE(Accept(payload));
    payload.strComment += 'c';
    EXPECT_THROW(Accept(payload), std::ios_base::failure);
}

TEST_F(Alerts, TellTheUserOnce)
{
    EXPECT_TRUE(Accept(Payload(5)));
    EXPECT_TRUE(Accept(Payload(5))) << "from another peer";
    CAlertPayload others = Payload(6);
    // Accepted and kept, but meant for another user agent, so it adds no change to the list.
    others.setSubVer = {"/Other:1.0/"};
    EXPECT_TRUE(Accept(others));
    EXPECT_THAT(vChanges, ElementsAre(CT_NEW));
}

TEST_F(Alerts, RunTheCommandOfTheUser)
{
    const CTemporaryDirectory directory;
    const std::string strFile = (directory / "told").string();
    // The text goes to a second file that is then renamed, so the loop below finds either no file
    // or the whole text.
    SetArg("-alertnotify", "echo %s %s >" + strFile + ".new && mv " + strFile + ".new " + strFile);
    CAlertPayload payload = Payload(5);
    payload.strStatusBar = "it's here; $(exit)";
    EXPECT_TRUE(Accept(payload));
    std::string text;
    // The command runs on a thread of its own. The wait ends after at most 1,000 naps of 10
    // milliseconds, about ten seconds.
    for (int nTries = 0; nTries < 1'000 && !ReadWholeFile(strFile, text); ++nTries)
        SleepMillis(10);
    EXPECT_EQ(text, "its here; (exit) its here; (exit)\n");
    // The options outlive this test, and a later one would run the command too.
    argMap.erase("-alertnotify");
}

TEST_F(Alerts, CancelEachOther)
{
    for (const int nID : {3, 5, 6, 8})
        EXPECT_TRUE(Accept(Payload(nID)));
    CAlertPayload payload = Payload(10);
    // Ids 3 and 5 fall to the range and 8 to the set, which leaves 6. That makes three deletions,
    // signalled before the new alert.
    payload.nCancel = 5;
    payload.setCancel = {8};
    EXPECT_TRUE(Accept(payload));
    EXPECT_THAT(Ids(), ElementsAre(6, 10));
    EXPECT_THAT(vChanges, ElementsAre(CT_NEW, CT_NEW, CT_NEW, CT_NEW, CT_DELETED, CT_DELETED, CT_DELETED, CT_NEW));
    EXPECT_FALSE(Accept(Payload(4))) << "cancelled before it came";

    // Exactly the expiry of the alerts stored so far, which is already too late for them.
    SetMockTime(kNow + 100);
    EXPECT_FALSE(Accept(Payload(11))) << "expired";
    CAlertPayload later = Payload(12);
    later.nExpiration += 1;
    // Accepting this one is what clears 6 and 10 from the map. The refused 11 never got as far as
    // Insert.
    EXPECT_TRUE(Accept(later));
    EXPECT_THAT(Ids(), ElementsAre(12));
}

TEST_F(Alerts, ConcernVersionsAndUserAgents)
{
    CAlertPayload payload = Payload(1);
    // Both ends are included, so equal ends leave exactly one version.
    payload.nMinVer = payload.nMaxVer = PROTOCOL_VERSION;
    EXPECT_TRUE(payload.AppliesToMe());
    EXPECT_FALSE(payload.AppliesToVersion(PROTOCOL_VERSION - 1, ""));
    EXPECT_FALSE(payload.AppliesToVersion(PROTOCOL_VERSION + 1, ""));
    payload.setSubVer = {"/Varnex Core:2.2.1.1/"};
    EXPECT_TRUE(payload.AppliesToMe());
    EXPECT_FALSE(payload.AppliesToVersion(PROTOCOL_VERSION, "/Other:1.0/"));
    // Version and user agent still match; the expiry alone turns the answer.
    payload.nExpiration = kNow;
    EXPECT_FALSE(payload.AppliesToMe());
    EXPECT_THAT(payload.ToString(), HasSubstr("    setSubVer    = \"/Varnex Core:2.2.1.1/\" \n"));
}

TEST_F(Alerts, LetAStolenKeySayOnlyThatItIsStolen)
{
    constexpr int32_t nHighest = std::numeric_limits<int32_t>::max();
    CAlertPayload payload = Payload(nHighest);
    payload.nExpiration = payload.nMaxVer = payload.nPriority = nHighest;
    payload.nCancel = nHighest - 1;
    payload.strStatusBar = "URGENT: Alert key compromised, upgrade required";
    const std::function<void(CAlertPayload&)> changes[] = {
        [](auto& p) { p.nExpiration -= 1; },      [](auto& p) { p.nCancel -= 1; },
        [](auto& p) { p.nMinVer = 1; },           [](auto& p) { p.nMaxVer -= 1; },
        [](auto& p) { p.setSubVer = {""}; },      [](auto& p) { p.nPriority -= 1; },
        [](auto& p) { p.strStatusBar[0] = 'u'; },
    };
    // Each change spoils one field of the only form in which the highest id is accepted.
    for (const auto& change : changes) {
        CAlertPayload changed = payload;
        change(changed);
        EXPECT_FALSE(Accept(changed));
    }
    EXPECT_TRUE(Accept(payload));
    // Signed and in effect, but its id is just within the range that the stored warning cancels.
    EXPECT_FALSE(Accept(Payload(nHighest - 1)));
}

} // namespace
