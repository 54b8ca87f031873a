#pragma once

#include "client/devtools/profiler/ProfilerPage.h"

class Slider;
class Text;

/// Memory of the program and of the scripts, about once a second.
class XProfilerState : public Component
{
    REGISTERED(XProfilerState)

protected:
    void Start() override;
    void Update() override;

private:
    struct Gauge
    {
        Ref<Slider> slider;
        Ref<Text> text;
        void Show(std::int64_t used, std::int64_t whole, const std::string& words) const;
    };
    void Refresh();

    SecondsSince m_refreshed;
    Gauge m_heap;
    Gauge m_lua;
    Ref<Text> m_TotalText;
    std::int64_t m_maxLua = 0;
};
