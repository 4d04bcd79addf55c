/*
 * Checks the log names of console keys and faders at the edges of their code ranges and outside
 * them.
 */
#include <gtest/gtest.h>

#include "Support.h"
#include "core/ConsoleControls.h"

TEST(ConsoleControls, HaveTheirNamesInTheLog) {
    // Bumps count up from 0x1014, so Bump 20 is 0x1014 + 19 = 0x1027.
    const std::pair<int, QString> keys[] = {
        {0x1000, "Encoder A"},       {0x1003, "Encoder D"}, {0x1004, "Intensity"},
        {0x100F, "Right Shift"},     {0x1013, "Blackout"},  {0x1014, "Bump 1"},
        {0x1027, "Bump 20"},         {0x102D, "Power"},     {0x1028, "Encoder Skirt A"},
        {0x102B, "Encoder Skirt D"}, {0x102C, "Hold"},      {0x102E, "Unknown"},
        {0x0FFF, "Unknown"},         {-1, "Unknown"}};
    for (const auto& [code, name] : keys) EXPECT_EQ(ConsoleKeyName(code), name);
    // Fader names end in a blank, Unknown too, while key names do not.
    const std::pair<int, QString> faders[] = {{0x2100, "Slider 1 "},
                                              {0x2113, "Slider 20 "},
                                              {0x2114, "GM "},
                                              {0x2117, "Memory Master "},
                                              {0x2118, "Unknown "}};
    for (const auto& [id, name] : faders) EXPECT_EQ(ConsoleFaderName(id), name);
}
