/*
 * Builds payment requests in memory, sends them through their serialized form and compares what
 * CheckPaymentRequest refuses or tells the user about them. A test fills `details`; Check or
 * CheckPayment turns that into bytes, signed by a test shop or not, parses them and runs the
 * check. The refusal's text is the result, while `recipient` and `strSent` stay in the fixture for
 * a closer look. Clock and root certificates are global, so the fixture sets them before a test
 * and resets them after it.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "qt/kit/units.h"
#include "qt/requests/payment_request.h"
#include "qt/requests/request_checks.h"
#include "qt/requests/root_certificates.h"
#include "script/address.h"
#include "script/standard.h"
#include "support/merchants.h"
#include "support/qt_messages.h"
#include "validation/transaction_checks.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// Fixed, so that the tests can set an expiry to the very second.
constexpr int64_t kNow = 1'700'000'000;

struct RequestChecks : testing::Test
{
    RequestChecks()
    {
        SelectNetworkParams(NET_MAIN);
        SetMockTime(kNow);
        // The store holds the authority that vouches for the shop. Given a store, LoadRootCAs does
        // not read the system's certificates.
        LoadRootCAs(root.MakeStore());
        details.set_time(kNow);
        details.set_memo("<b>Cake</b> & coffee");
    }
    ~RequestChecks() override
    {
        SetMockTime(0);
        // An empty store, not null: for null, LoadRootCAs would read the certificates that the
        // options name.
        LoadRootCAs(X509_STORE_new());
    }

    // The number is the key hash itself, so a test can work out which address to expect.
    static CScript ScriptFor(unsigned char nKey) { return BuildScriptForDestination(CKeyID(num160(nKey))); }
    void Add(const CScript& script, uint64_t nAmount)
    {
        payments::Output& output = *details.add_outputs();
        output.set_script(script.data(), script.size());
        output.set_amount(nAmount);
    }
    // The text of the refusal; empty when the request can be paid.
    std::string Check(bool fSigned = false)
    {
        payments::PaymentRequest message;
        message.set_serialized_payment_details(details.SerializeAsString());
        if (fSigned)
            message = MakeSignedRequest(details, shop, {shop.Certificate()});
        // Kept because the recipient has to carry these very bytes.
        strSent = message.SerializeAsString();
        PaymentRequestPlus request;
        EXPECT_TRUE(request.parse(QByteArray::fromStdString(strSent)));
        const auto refusal = CheckPaymentRequest(request, CRelayPolicy{}, MertuneUnits::VRX, recipient);
        return refusal ? refusal->text.toStdString() : "";
    }
    std::string CheckPayment(const CScript& script, uint64_t nAmount, bool fSigned = false)
    {
        details.clear_outputs();
        Add(script, nAmount);
        return Check(fSigned);
    }

    const CExpectedWarnings warnings; // of requests that nobody has signed
    // In this order, as the shop takes a pointer to the root that signs it.
    const CTestIdentity root{"Authority"}, shop{"Shop", &root};
    payments::PaymentDetails details;
    std::string strSent;
    SendCoinsRecipient recipient;
};

TEST_F(RequestChecks, TellWhomThePaymentGoesTo)
{
    Add(ScriptFor(1), 150'000'000);
    Add(ScriptFor(2), 50'000'000);
    for (const bool fSigned : {false, true}) {
        EXPECT_EQ(Check(fSigned), "");
        EXPECT_EQ(recipient.amount, 200'000'000);
        EXPECT_EQ(recipient.address.toStdString(),
                  CEncodedAddress(CKeyID(num160(1))).ToBase58() + '\n' + CEncodedAddress(CKeyID(num160(2))).ToBase58());
        EXPECT_EQ(recipient.message, "<b>Cake</b> & coffee");
        EXPECT_EQ(recipient.authenticatedMerchant, fSigned ? "Shop" : "");
        EXPECT_EQ(recipient.paymentRequest, strSent);
        EXPECT_EQ(MerchantOf(recipient.paymentRequest), recipient.authenticatedMerchant);
    }
    EXPECT_EQ(MerchantOf("nonsense"), "");
}

TEST_F(RequestChecks, ShowAsManyPayeesAsAWindowHasRoomFor)
{
    // A thousand times 10'000 makes 10'000'000: the amount counts all outputs, though the list of
    // addresses is cut short.
    for (int i = 0; i < 1'000; ++i)
        Add(ScriptFor(1), 10'000);
    EXPECT_EQ(Check(), "");
    EXPECT_EQ(recipient.amount, 10'000'000);
    EXPECT_LT(recipient.address.count('\n'), 30);
    EXPECT_TRUE(recipient.address.endsWith("..."));
}

TEST_F(RequestChecks, RefuseWhatIsForOthersOrTooLate)
{
    Add(ScriptFor(1), 150'000'000);
    details.set_network("test");
    EXPECT_EQ(Check(), "Payment request network doesn't match client network.");
    details.set_network("main");
    details.set_expires(kNow - 1);
    EXPECT_EQ(Check(), "Payment request has expired.");
    // The second of expiry itself is still in time.
    details.set_expires(kNow);
    EXPECT_EQ(Check(), "");
    const auto refusal = CheckPaymentRequest({}, CRelayPolicy{}, MertuneUnits::VRX, recipient);
    ASSERT_TRUE(refusal);
    EXPECT_EQ(refusal->text, "Payment request is not initialized.");
}

TEST_F(RequestChecks, RefuseAmountsThatNobodyCanPay)
{
    // One unit decides: 5'460 passes under the default policy, and 5'459 is dust.
    EXPECT_EQ(CheckPayment(ScriptFor(1), 5'460), "");
    EXPECT_EQ(CheckPayment(ScriptFor(1), 5'459),
              "Requested payment amount of 0.00005459 VRX is too small (considered dust).");

    const std::string strTooMuch = "The requested payment amount is more than there is.";
    const auto nMost = static_cast<uint64_t>(Params().GetMaxMoney());
    EXPECT_EQ(CheckPayment(ScriptFor(1), nMost), "");
    EXPECT_EQ(CheckPayment(ScriptFor(1), nMost + 1), strTooMuch);
    // Read as a signed number, this would be -1 and so below the maximum.
    EXPECT_EQ(CheckPayment(ScriptFor(1), std::numeric_limits<uint64_t>::max()), strTooMuch);
    // Together they would wrap around to 10'000.
    details.clear_outputs();
    Add(ScriptFor(1), 10'001);
    Add(ScriptFor(2), std::numeric_limits<uint64_t>::max());
    EXPECT_EQ(Check(), strTooMuch);
    details.clear_outputs();
    // Both amounts pass alone; only their sum exceeds the maximum.
    Add(ScriptFor(1), nMost);
    Add(ScriptFor(2), 5'460);
    EXPECT_EQ(Check(), strTooMuch);
}

TEST_F(RequestChecks, LetOnlyKnownMerchantsAskForOtherScripts)
{
    const CScript script(std::vector<unsigned char>{0x51}); // OP_TRUE
    EXPECT_EQ(CheckPayment(script, 100'000), "Unverified payment requests to custom payment scripts are unsupported.");
    EXPECT_EQ(CheckPayment(script, 100'000, true), "");
    // A bare script has no address to show, so the field stays empty while the amount is still
    // filled in.
    EXPECT_EQ(recipient.address, "");
    EXPECT_EQ(recipient.amount, 100'000);
}

} // namespace
