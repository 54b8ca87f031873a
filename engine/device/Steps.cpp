// Frame steps of the window, input and the program's life cycle.

#include "engine/device/Application.h"
#include "engine/device/Bootstrap.h"
#include "engine/device/CrashReports.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/MiniProgram.h"
#include "engine/device/PerformanceProfiler.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"

static const AtStart s_added = []
{
    Frame::Add(Phase::Devices,
               []
               {
                   Window::Poll();
                   Screen::Advance();
                   Input::Advance();
               });
    Frame::Add(Phase::Quit, &Application::Finish);
    Frame::Add(Phase::Reset,
               []
               {
                   Application::Reset();
                   Screen::Reset();
                   Input::Reset();
                   Device::facts = {};
                   Device::commandLine.clear();
                   CrashReports::Reset();
                   Bootstrap::state = {};
                   MiniProgram::state = {};
                   PerformanceProfiler::starts = 0;
               });
};
