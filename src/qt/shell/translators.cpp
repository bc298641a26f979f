/*
 * Picks the user's language and installs the matching translations of Qt and of the program.
 * Install() fills a fixed set of translators in order, from the most general file to the most
 * specific.
 */
#include "qt/shell/translators.h"

#include "foundation/options.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QSettings>

QString chooseLanguageTerritory()
{
    const QString strOption = QString::fromStdString(GetArgString("-lang", ""));
    const QString strSetting = QSettings().value("language").toString();
    return !strOption.isEmpty() ? strOption : !strSetting.isEmpty() ? strSetting : QLocale::system().name();
}

void CTranslators::Install()
{
    const QString strQtFolder = QLibraryInfo::location(QLibraryInfo::TranslationsPath);
    const QString strOwnFolder = ":/translations/";
    const QString name = chooseLanguageTerritory();
    // "de_DE" gives "de". Without an underscore lastIndexOf() returns -1, and left(-1) keeps the
    // whole name.
    const QString language = name.left(name.lastIndexOf('_'));
    // The last one is asked first. English, too, has more than one form for numbers.
    const std::array<std::pair<QString, QString>, 5> files{{
        {"en", strOwnFolder},
        {"qt_" + language, strQtFolder},
        {"qt_" + name, strQtFolder},
        {language, strOwnFolder},
        {name, strOwnFolder},
    }};
    // All are taken out first, so that a second call neither installs one twice nor keeps one
    // whose file does not load for the new language.
    for (QTranslator& translator : translators)
        QCoreApplication::removeTranslator(&translator);
    for (size_t i = 0; i < files.size(); ++i)
        if (translators[i].load(files[i].first, files[i].second))
            QCoreApplication::installTranslator(&translators[i]);
}
