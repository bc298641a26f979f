#include "qt/kit/look.h"

#include <QIcon>
#include <gtest/gtest.h>

TEST(Look, HasItsIconsByTheirNamesAlone)
{
    LoadLook();
    EXPECT_FALSE(QIcon(":/icons/varnex").pixmap(64).isNull());
}
