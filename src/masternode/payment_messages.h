#pragma once

class CLayerMessages;
class CMasternodeMan;
class CMasternodePayments;
class CMasternodeSync;

// "mnw" brings votes for payees, "mnget" asks for them.
void AddPaymentMessages(CLayerMessages& messages, CMasternodePayments& payments, CMasternodeMan& list,
                        CMasternodeSync& sync);
