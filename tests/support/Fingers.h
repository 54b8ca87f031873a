#pragma once

#include "engine/device/Input.h"

/// A finger that goes down, moves evenly, may rest at the end of its way, and is lifted.
struct Stroke
{
    int finger = 0;
    double begins = 0, moves = 0.2; ///< seconds
    Vector2 from{0}, to{0};
    double rests = 0;
    TouchPhase ends = TouchPhase::Ended;

    Vector2 PlaceAt(double time) const
    {
        return glm::mix(from, to, std::clamp(static_cast<float>((time - begins) / moves), 0.0f, 1.0f));
    }
    double end() const { return begins + moves + rests; }
};

/// Plays what fingers do in time, whatever the frames are like: a screen tells of them 120 times a second, and a long
/// frame gets many events at once. `step` shows one frame.
inline void Play(const std::vector<Stroke>& strokes, double frame, double seconds,
                 const std::function<void(double)>& step)
{
    constexpr double c_report = 1 / 120.0;
    struct Event
    {
        double time;
        int finger;
        TouchPhase phase;
        Vector2 place;
    };
    std::vector<Event> events;
    for (const Stroke& stroke : strokes)
    {
        events.push_back({stroke.begins, stroke.finger, TouchPhase::Began, stroke.from});
        for (double time = stroke.begins + c_report; time < stroke.begins + stroke.moves; time += c_report)
            events.push_back({time, stroke.finger, TouchPhase::Moved, stroke.PlaceAt(time)});
        events.push_back({stroke.end(), stroke.finger, stroke.ends, stroke.to});
    }
    std::ranges::stable_sort(events, {}, &Event::time);
    auto next = events.begin();
    for (int shown = 1; shown * frame < seconds + frame; ++shown)
    {
        for (; next != events.end() && next->time <= shown * frame; ++next)
            Input::PostTouch(next->finger, next->phase, next->place);
        step(frame);
    }
}

/// Of slow and of quick phones.
constexpr double c_frameRates[] = {10, 15, 30, 60};
