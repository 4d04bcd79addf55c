/*
 * Gives tests a show with output devices and turns the global outputDevices into text. One helper
 * lists the outputs that have a fixture, the other the routes of every device, so a test can
 * compare a whole state with one list of strings.
 */
#pragma once

#include <gtest/gtest.h>

#include "outputs/StreamingDevicesClass.h"
#include "values/ShowPools.h"

/// A show with output devices and nothing patched.
struct OutputsTest : testing::Test, ShowPools {
    // productMode is global, so a test that turns it on must not leave it on for the next one.
    ~OutputsTest() override { productMode = false; }

    // Outputs count from 1 and entries from 0. The number must lie within GetOutputCount, for the
    // pointer is not checked.
    static const OutputEntry& Output(int number) { return *outputDevices->GetOutputEntry(number - 1); }
    /// What is patched, as "output: fixture.part.channel".
    static QStringList Patched() {
        QStringList texts;
        for (int output = 1; output <= outputDevices->GetOutputCount(); ++output) {
            const FixtureChannel& source = Output(output).source;
            if (source.fixture == 0) continue;
            texts += QString("%1: %2.%3.%4").arg(output).arg(source.fixture).arg(source.part).arg(source.channel);
        }
        return texts;
    }
    /// Every route, as "device type: first output-last output to channel, source, notes".
    static QStringList Routes() {
        QStringList texts;
        for (const auto& device : outputDevices->devices()) {
            for (const RouteEntry& route : device->routes()) {
                texts += QString("%1: %2-%3 to %4, %5, %6")
                             .arg(static_cast<int>(device->type))
                             .arg(route.firstOutput)
                             .arg(route.lastOutput)
                             .arg(route.deviceStart)
                             .arg(static_cast<int>(route.source))
                             .arg(route.notes);
            }
        }
        return texts;
    }
};
