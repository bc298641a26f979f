// common_headers.h for the rooms with windows, most of whose sources include Qt and the node.

#include "chaindata/block.h"
#include "foundation/clock.h"
#include "foundation/locks.h"
#include "foundation/log.h"
#include "node/node_context.h"
#include "wallet/wallet.h"

#include <QtWidgets/QtWidgets>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
