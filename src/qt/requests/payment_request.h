#pragma once

#include "chaindata/script.h"
#include "foundation/amount.h"

#include <QByteArray>
#include <QString>
#include <openssl/types.h>
#include <paymentrequest.pb.h>

#include <string>
#include <utility>
#include <vector>

// Reads a message of strangers. False unless it is whole.
bool ParseMessage(google::protobuf::MessageLite& message, const std::string& data);

// What a shop asks for, and who it is: a payment request as published in BIP70. It can come from anybody. Whatever is
// wrong with one stands in the log.
class PaymentRequestPlus
{
public:
    // False when it is none, or one of a later version. Then nothing is left in it.
    bool parse(const QByteArray& data);
    bool IsInitialized() const { return paymentRequest.IsInitialized(); }
    bool SerializeToString(std::string* output) const { return paymentRequest.SerializeToString(output); }

    const payments::PaymentDetails& getDetails() const { return details; }
    // The scripts to pay, with their amounts, which may be any numbers.
    std::vector<std::pair<CScript, CAmount>> getPayTo() const;

    // Whether somebody for whom the store vouches has signed all of this, and who. Else the name is empty.
    bool getMerchant(X509_STORE* certStore, QString& merchant) const;

private:
    payments::PaymentRequest paymentRequest;
    payments::PaymentDetails details;
};
