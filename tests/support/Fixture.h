#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

/// A fresh program for each test: no scene, no frame yet, a new script state, every clock in the test's hand.
/// An error in the log fails the test unless it was expected.
class FrameTest : public testing::Test
{
protected:
    void SetUp() override;
    void TearDown() override;

    /// One frame, covering so many seconds.
    void Step(double seconds = 0.02);
    void Steps(int frames, double seconds = 0.02);
    /// Until the condition holds; fails the test after `most` frames.
    void StepUntil(const std::function<bool()>& condition, int most = 1000);

    /// Runs a chunk and gives its first result as text, "nil" without one.
    std::string Lua(std::string_view source);
    /// The same with an error expected; gives its message.
    std::string LuaFails(std::string_view source);

    /// The first log line with the text, from any thread; taken out, so that it counts as expected.
    std::string TakeLog(std::string_view part);
    std::vector<std::string> log();

private:
    struct Line
    {
        Log::Level level;
        std::string text;
    };
    std::mutex m_mutex;
    std::vector<Line> m_log;
    double m_realTime = 0;
};
