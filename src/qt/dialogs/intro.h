#pragma once

#include <QDialog>

#include <memory>

namespace Ui {
class Intro;
}

// Asks where the block chain and the wallet are to be kept.
class Intro : public QDialog
{
    Q_OBJECT

public:
    // At the start, before options are read from a file and before there is a worker. Asks only the first time, when
    // the folder of the last time is gone, or with "-choosedatadir". What "-datadir" names needs no question. False
    // when the user cancels.
    static bool chooseDataDirectory();

    ~Intro() override;

private:
    struct PathReport;

    Intro();

    QString dataDirectoryText() const;
    void showDataDirectory(const QString& path);
    void CheckPath();
    void ShowReport(const PathReport& report);

    const std::unique_ptr<Ui::Intro> ui;
    bool fChecking = false;
};
