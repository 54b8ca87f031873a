/*
 * Gives each test a clock it moves itself, a fresh Lua state and a record of the log. Step
 * advances clock, frame and Lua together. TearDown closes the state and then fails the test for
 * any line left that is neither information nor a warning; TakeLog removes an expected one
 * beforehand.
 */
#include "tests/support/Fixture.h"

/// Opening the sound library starts a thread of the system's sound server, whose locks no sanitizer sees.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:pa_mutex_lock";
}

void FrameTest::SetUp()
{
    Log::SetSink(
        [this](Log::Level level, std::string_view text)
        {
            // Any thread may log, so m_log is guarded.
            std::lock_guard lock(m_mutex);
            m_log.push_back({level, std::string(text)});
        });
    Clock::SetRealTime(0);
    LuaState::Open();
}

void FrameTest::TearDown()
{
    Frame::Reset();
    LuaState::Close();
    Clock::SetRealTime(-1);
    Clock::SetUtcTicks(-1);
    // Taken off after the shutdown, so that errors logged there still count, and before the
    // fixture that the sink captured goes away.
    Log::SetSink(nullptr);
    for (const Line& line : m_log)
        if (line.level != Log::Level::Info && line.level != Log::Level::Warning)
            ADD_FAILURE() << "Unexpected in the log: " << line.text;
}

void FrameTest::Step(double seconds)
{
    m_realTime += seconds;
    // The clock is moved first, so that the frame and the script tick see the new time.
    Clock::SetRealTime(m_realTime);
    Frame::Run(seconds);
    LuaState::Tick();
}

void FrameTest::Steps(int frames, double seconds)
{
    while (frames-- > 0)
        Step(seconds);
}

void FrameTest::StepUntil(const std::function<bool()>& condition, int most)
{
    // The condition is tested before each frame, so one that holds already costs no frame.
    for (int i = 0; i < most && !condition(); ++i)
        Step();
    ASSERT_TRUE(condition()) << "not within " << most << " frames";
}

std::string FrameTest::Lua(std::string_view source)
{
    std::vector<LuaValue> results = LuaState::Run(source, "=test");
    if (results.empty() || results[0].isNil())
        return "nil";
    return LuaState::Get<LuaValue>("tostring").Call<std::string>(results[0]);
}

std::string FrameTest::LuaFails(std::string_view source)
{
    try
    {
        LuaState::Run(source, "=test");
    }
    catch (const LuaError& error)
    {
        return error.what();
    }
    ADD_FAILURE() << "No error from: " << source;
    return {};
}

std::string FrameTest::TakeLog(std::string_view part)
{
    std::lock_guard lock(m_mutex);
    for (auto line = m_log.begin(); line != m_log.end(); ++line)
        if (line->text.find(part) != std::string::npos)
        {
            std::string text = line->text;
            // One call takes one line: an error logged twice must be taken twice.
            m_log.erase(line);
            return text;
        }
    ADD_FAILURE() << "Not in the log: " << part;
    return {};
}

std::vector<std::string> FrameTest::log()
{
    std::lock_guard lock(m_mutex);
    std::vector<std::string> lines;
    for (const Line& line : m_log)
        lines.push_back(line.text);
    return lines;
}
