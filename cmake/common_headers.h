// What many sources include and few people change, compiled once in quick builds. Nothing includes this file: all other
// builds find out when a source lacks a header of its own.

#include "chaindata/block.h"
#include "foundation/clock.h"
#include "foundation/locks.h"
#include "foundation/log.h"

#include <boost/filesystem/operations.hpp>
#include <boost/signals2/signal.hpp>
#include <boost/thread/condition_variable.hpp>
#include <boost/thread/thread.hpp>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <leveldb/db.h>
#include <univalue.h>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>
