#pragma once
// What most tests include.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QSignalSpy>
#include <QTest>
#include <random>

#include "../src/pch_ui.hpp"
