#pragma once

#include <gtest/gtest.h>

#include <QDir>
#include <QProcess>
#include <csignal>

#include "Support.h"
#include "WaitFor.h"

inline constexpr int apiPort = 11123;
inline constexpr int patienceMs = 30000;

/// A computer with nothing on it but the program: its home, its temporary folder and, where a test needs one, a screen.
class ProgramTest : public testing::Test {
  protected:
    ProgramTest() {
        QDir().mkpath(home.path("tmp"));
        environment_ = QProcessEnvironment::systemEnvironment();
        for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"}) environment_.insert(name, home.path());
        environment_.insert("TMPDIR", home.path("tmp"));
        environment_.insert("QT_QPA_PLATFORM", "offscreen");
    }
    ~ProgramTest() override {
        for (QProcess* process : {&program, &screen_}) {
            process->kill();
            process->waitForFinished();
        }
    }

    void Start(const QStringList& arguments = {}, const QString& file = qEnvironmentVariable("TESSARY_PROGRAM")) {
        program.setProcessEnvironment(environment_);
        program.start(file, arguments);
        ASSERT_TRUE(program.waitForStarted()) << "TESSARY_PROGRAM names no program: " << file.toStdString();
    }
    void StartAndWait(const QStringList& arguments = {}) {
        QFile::remove(home.path("System-1.log"));
        Start(arguments);
        EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); })) << Log().toStdString();
    }
    /// A program that has ended gets none: its process is 0, which stands for the whole test run.
    void Send(int signal) {
        if (const auto process = static_cast<pid_t>(program.processId()); process != 0) ::kill(process, signal);
    }
    /// Sends a signal, and returns the exit status or minus the signal that the program died of.
    int End(int signal) {
        Send(signal);
        return ExitStatus();
    }
    int ExitStatus() {
        EXPECT_TRUE(program.waitForFinished(patienceMs));
        return program.exitStatus() == QProcess::CrashExit ? -program.exitCode() : program.exitCode();
    }

    /// The program finds this script where it looks for a command of the system's.
    void PutInPlaceOf(const QString& command, const QString& script) {
        const QString folder = home.path("bin");
        QDir().mkpath(folder);
        WriteWholeFile(folder + "/" + command, ("#!/bin/sh\n" + script + "\n").toUtf8());
        QFile::setPermissions(folder + "/" + command, QFile::ReadOwner | QFile::ExeOwner);
        environment_.insert("PATH", folder + ":" + qEnvironmentVariable("PATH"));
    }
    void TurnOnScreen() {
        screen_.start("Xvfb", {"-displayfd", "1", "-nolisten", "tcp", "-noreset", "-screen", "0", "1920x1080x24"});
        ASSERT_TRUE(screen_.waitForReadyRead(patienceMs)) << "Xvfb is missing";
        environment_.insert("DISPLAY", ":" + screen_.readLine().trimmed());
        environment_.insert("QT_QPA_PLATFORM", "xcb");
    }
    void TurnOffScreen() {
        screen_.kill();
        screen_.waitForFinished();
    }
    /// Works mouse and keyboard of the screen by the commands of xdotool, and returns what that prints.
    QString UseHands(const QStringList& commands) {
        QProcess hands;
        hands.setProcessEnvironment(environment_);
        bool isDone = false;
        // A search fails when a window goes while it is looked at.
        for (int tries = commands.first() == "search" ? 5 : 1; tries > 0 && !isDone; --tries) {
            hands.start("xdotool", commands);
            isDone = hands.waitForFinished(patienceMs) && hands.exitCode() == 0;
        }
        EXPECT_TRUE(isDone) << hands.readAllStandardError().toStdString() << commands.join(' ').toStdString();
        return hands.readAllStandardOutput().trimmed();
    }
    /// Presses a key in the program's window, when it has one.
    void PressKey(const QString& key) {
        UseHands({"search", "--sync", "--onlyvisible", "--class", "tessary", "windowfocus", "--sync", "key", "--window",
                  "0", key});
    }

    QByteArray Log() const { return ReadWholeFile(home.path("System-1.log")); }
    bool HasInstanceFile() const { return ReadWholeFile(home.path("tmp/Tessary.lock")) == "TESSARY"; }

    TestFolder home;
    QProcess program;

  private:
    QProcessEnvironment environment_;
    QProcess screen_;
};
