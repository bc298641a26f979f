/*
 * Checks which requests get a merchant's name and which are refused, and for what reason. The
 * fixture builds a chain from a root in the store through a middle authority to a shop, signs
 * requests with it, and returns either the name or the logged warning. Most tests change one thing
 * in a request or chain that would otherwise pass. The last two look at reading and writing
 * without any store.
 */
#include "qt/requests/payment_request.h"
#include "support/merchants.h"
#include "support/qt_messages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

payments::PaymentDetails SomeDetails()
{
    payments::PaymentDetails details;
    // The time is a required field; without it the details would not parse.
    details.set_time(1);
    payments::Output& output = *details.add_outputs();
    output.set_amount(150'000'000);
    output.set_script("script");
    return details;
}

struct Merchants : testing::Test
{
    // The name that people see, or why they see none.
    std::string Verify(const payments::PaymentRequest& message) const
    {
        PaymentRequestPlus request;
        EXPECT_TRUE(request.parse(QByteArray::fromStdString(message.SerializeAsString())));
        // Filled beforehand, to see that a failure empties it.
        QString merchant = "somebody before";
        const bool fVerified = request.getMerchant(store.get(), merchant);
        // True and a name come together, or neither does.
        EXPECT_EQ(fVerified, !merchant.isEmpty());
        return fVerified ? merchant.toStdString() : warnings.Read();
    }
    std::string VerifyChain(const CTestIdentity& signer, const std::vector<std::string>& certificates) const
    {
        return Verify(MakeSignedRequest(SomeDetails(), signer, certificates));
    }
    template<typename Change>
    std::string VerifyChanged(const Change& change) const
    {
        payments::PaymentRequest request = MakeSignedRequest(SomeDetails(), shop, chain);
        // The change is made after signing, so the signature still belongs to the unchanged
        // request.
        change(request);
        return Verify(request);
    }

    const CExpectedWarnings warnings;
    // Each is made from the one before, and the chain and the store below from these, so the order
    // of the members matters. The true lets the middle one issue certificates.
    const CTestIdentity root{"Authority"}, middle{"Middle", &root, true}, shop{"Café & Co", &middle};
    const std::vector<std::string> chain{shop.Certificate(), middle.Certificate()};
    const COpenSSLPointer<X509_STORE> store{root.MakeStore()};
};

TEST_F(Merchants, AreNamedWhenTheyHaveSigned)
{
    for (const char* pkiType : {"x509+sha256", "x509+sha1"})
        EXPECT_EQ(Verify(MakeSignedRequest(SomeDetails(), shop, chain, pkiType)), "Café & Co") << pkiType;
    // An entry that is no certificate is skipped, and the rest still forms the chain.
    EXPECT_EQ(VerifyChain(shop, {chain[0], "no certificate", chain[1]}), "Café & Co");
}

TEST_F(Merchants, AreNotNamedWhenARequestIsNotTheirs)
{
    // The certificates stay good, but the script to pay is no longer the one that was signed.
    EXPECT_THAT(VerifyChanged([](auto& request) {
                    payments::PaymentDetails details = SomeDetails();
                    details.mutable_outputs(0)->set_script("thief's");
                    request.set_serialized_payment_details(details.SerializeAsString());
                }),
                HasSubstr("Bad signature"));
    EXPECT_THAT(VerifyChanged([this](auto& request) {
                    request.clear_signature(); // left out, in place of empty
                    request.set_signature(shop.Sign(request.SerializeAsString(), EVP_sha256()));
                }),
                HasSubstr("Bad signature"));
    EXPECT_THAT(VerifyChanged([](auto& request) { request.clear_signature(); }), HasSubstr("Bad signature"));
    // The thief shows the shop's real certificates, but his signature does not match the key in
    // the first of them.
    EXPECT_THAT(VerifyChain(CTestIdentity("Thief"), chain), HasSubstr("Bad signature"));
    EXPECT_THAT(VerifyChanged([](auto& request) { request.clear_pki_type(); }), HasSubstr("pki_type == none"));
    EXPECT_THAT(VerifyChanged([](auto& request) { request.set_pki_type("md5"); }), HasSubstr("unknown pki_type"));
    EXPECT_THAT(VerifyChanged([](auto& request) { request.set_pki_data("\xff"); }), HasSubstr("parsing pki_data"));
}

TEST_F(Merchants, AreNotNamedWhenNobodyVouchesForThem)
{
    EXPECT_THAT(VerifyChain(shop, {}), HasSubstr("empty certificate chain"));
    EXPECT_THAT(VerifyChain(shop, {"no certificate"}), HasSubstr("empty certificate chain"));
    // The root in the store has not issued the shop's certificate itself, so without the middle
    // one the way to it is broken.
    EXPECT_THAT(VerifyChain(shop, {chain[0]}), HasSubstr("unable to get local issuer"));
    // This authority has the same name as the one in the store but is another one, so the name
    // alone must not be enough.
    const CTestIdentity foreign("Authority"), impostor("Café & Co", &foreign);
    EXPECT_THAT(VerifyChain(impostor, {impostor.Certificate(), foreign.Certificate()}), HasSubstr("SSL error"));
    // The root vouches for the customer, but not as an issuer, so what the customer issues does
    // not count.
    const CTestIdentity customer("Customer", &root), forged("Café & Co", &customer);
    EXPECT_THAT(VerifyChain(forged, {forged.Certificate(), customer.Certificate()}), HasSubstr("invalid CA"));

    // The pairs give begin and end relative to now: one certificate has ended already, the other
    // has not begun.
    const CTestIdentity old("Old", &root, false, {-7'200, -3'600}), early("Early", &root, false, {3'600, 7'200});
    for (const CTestIdentity* identity : {&old, &early})
        EXPECT_THAT(VerifyChain(*identity, {identity->Certificate()}), HasSubstr("expired or not yet active"));
    // The first two would do by themselves, yet an expired one that nobody needs still spoils the
    // request.
    EXPECT_THAT(VerifyChain(shop, {chain[0], chain[1], old.Certificate()}), HasSubstr("expired or not yet active"));

    // The length is given because the text would otherwise end at the zero: 12 characters, the
    // zero, and 6 more make 19.
    const CTestIdentity nameless("", &root), misleading(std::string("bank.example\0.thief", 19), &root);
    for (const CTestIdentity* identity : {&nameless, &misleading})
        EXPECT_THAT(VerifyChain(*identity, {identity->Certificate()}), HasSubstr("missing common name"));
}

TEST(PaymentRequest, IsReadOnlyWhole)
{
    const CExpectedWarnings warnings;
    const auto parse = [&](const QByteArray& data) {
        PaymentRequestPlus request;
        const bool fRead = request.parse(data);
        EXPECT_EQ(request.IsInitialized(), fRead);
        // There is one output in the details, so the size is 1 after success and 0 after failure,
        // which is what the bool compares as.
        EXPECT_EQ(request.getPayTo().size(), fRead);
        return fRead ? "" : warnings.Read();
    };
    payments::PaymentRequest message;
    const auto parseMessage = [&] { return parse(QByteArray::fromStdString(message.SerializePartialAsString())); };
    message.set_serialized_payment_details(SomeDetails().SerializeAsString());
    EXPECT_EQ(parseMessage(), "");
    message.set_payment_details_version(2);
    EXPECT_THAT(parseMessage(), HasSubstr("up-version payment details, version=2"));
    message.clear_payment_details_version();
    payments::PaymentDetails timeless = SomeDetails();
    timeless.clear_time();
    // The partial form is written although a required field is missing, which is the very case to
    // be tested.
    message.set_serialized_payment_details(timeless.SerializePartialAsString());
    EXPECT_THAT(parseMessage(), HasSubstr("Error parsing payment details"));
    for (const char* data : {"", "<html>"})
        EXPECT_THAT(parse(data), HasSubstr("Error parsing payment request"));
}

TEST(PaymentRequest, KeepsWhatItWasSignedWith)
{
    const CTestIdentity shop("Shop");
    payments::PaymentRequest message = MakeSignedRequest(SomeDetails(), shop, {shop.Certificate()});
    const std::string strSent = message.SerializeAsString();
    PaymentRequestPlus request;
    ASSERT_TRUE(request.parse(QByteArray::fromStdString(strSent)));
    std::string strStored;
    ASSERT_TRUE(request.SerializeToString(&strStored));
    // Must be the same byte for byte: a stored request is verified again later, and the signature
    // covers the serialized bytes.
    EXPECT_EQ(strStored, strSent);
}

} // namespace
