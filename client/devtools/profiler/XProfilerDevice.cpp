#include "client/devtools/profiler/XProfilerDevice.h"

#include "client/devtools/profiler/Part.h"
#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/ui/Text.h"

REGISTER(XProfilerDevice, Component) {}

void XProfilerDevice::Start()
{
    m_Text = &Part<Text>(*this, "Scroll View/Viewport/Content");
    m_TextValue = &Part<Text>(*this, "Scroll View/Viewport/Content/Text_value");
    Refresh();
}

void XProfilerDevice::Refresh()
{
    if (!m_Text || !m_TextValue)
        return;
    std::string names, values;
    for (const auto& [name, value] : Device::List())
    {
        names += name + "\n";
        values += value + "\n";
    }
    m_Text->setText(names);
    m_TextValue->setText(values);
}
