#pragma once

#include "foundation/amount.h"
#include "foundation/serialize.h"

#include <QMetaType>
#include <QString>

#include <string>

// A field of a record that is stored as UTF-8.
template<typename Text>
struct Utf8Field
{
    Text& text;
    explicit Utf8Field(Text& textIn) : text(textIn) {}

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        ::Serialize(stream, text.toStdString());
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        std::string utf8;
        ::Unserialize(stream, utf8);
        text = QString::fromStdString(utf8);
    }
};

// One payment, as people fill it in, a payment link brings it or a shop asks for it: whom to pay, how much and why. It
// is also what they asked others for, and lies as such in the wallet's file.
struct SendCoinsRecipient
{
    QString address;
    QString label;           // in the address book
    int inputType = 1;       // the class of coins that may pay; not stored
    bool useQuickTX = false; // not stored
    CAmount amount = 0;
    QString message;
    std::string paymentRequest;    // the bytes of the request that this came with, if any
    QString authenticatedMerchant; // who signed it; empty when nobody known did
    int nVersion = 1;

    SERIALIZE_FIELDS(nVersion, Utf8Field(address), Utf8Field(label), amount, Utf8Field(message), paymentRequest,
                     Utf8Field(authenticatedMerchant))
};
Q_DECLARE_METATYPE(SendCoinsRecipient)
