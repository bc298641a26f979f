#pragma once

#include <QString>
#include <QTranslator>

#include <array>

// "de_DE": what "-lang" says, else the user's settings, else the system.
QString chooseLanguageTerritory();

// The texts of the program and of Qt in the user's language.
class CTranslators
{
public:
    // Again when other settings count.
    void Install();

private:
    std::array<QTranslator, 5> translators;
};
