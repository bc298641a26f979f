#include <QApplication>
#include <gtest/gtest.h>

#include <clocale>
#include <cstdio>
#include <cstdlib>

// The main function of the tests with windows. Nobody sees the windows, and whatever Qt complains about fails the test:
// a signal without a slot, say, would do nothing otherwise.

namespace {

void FailOnWarnings(QtMsgType type, const QMessageLogContext&, const QString& text)
{
    // Offscreen has no window manager, and no tray.
    const bool fPlatform = text.startsWith("This plugin does not support") || text.contains("systemTrayWindowChanged");
    if (type == QtDebugMsg || type == QtInfoMsg || fPlatform)
        std::fprintf(stderr, "%s\n", qPrintable(text));
    else
        ADD_FAILURE() << "Qt says: " << qPrintable(text);
}

} // namespace

int main(int argc, char* argv[])
{
    testing::InitGoogleTest(&argc, argv);
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    setenv("LC_ALL", "C.UTF-8", 1);
    for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        unsetenv(name); // so that all lies in the home folder, and each test program has its own
    QApplication application(argc, argv);
    qInstallMessageHandler(FailOnWarnings);
    std::setlocale(LC_NUMERIC, "C");
    return RUN_ALL_TESTS();
}
