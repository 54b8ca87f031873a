/*
 * Binds two tables to the static counters of the network profiler and switches the counting on.
 * Refresh copies the counters into rows and writes the totals. Bind has to run first, since it
 * finds the text that Refresh writes to.
 */
#include "client/devtools/profiler/XProfilerNetworkPage.h"

#include "client/core/XUtility.h"
#include "client/devtools/profiler/Part.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

using Network::NetworkProfiler;

REGISTER(XProfilerNetworkPage, Component) {}

void XProfilerNetworkPage::Bind()
{
    using Invoke = NetworkProfiler::InvokeInfo;
    using Call = NetworkProfiler::CallInfo;
    auto& counting = Part<Toggle>(*this, "Toggle");
    // Attached before the toggle is set below, so that this first change can reach the flag as
    // well. The listener touches nothing of the page.
    counting.onValueChanged->AddListener([](bool isOn) { NetworkProfiler::Enabled = isOn; });
    counting.setIsOn(true);
    m_TotalText = &Part<Text>(*this, "TotalText");
    // Both tables get the same action, so whichever calls it, both lists and the totals are built
    // anew.
    const Action<> refresh(this, &XProfilerNetworkPage::Refresh);
    // Two columns show a pair of figures but sort by the second one alone: a row with "1.50 /
    // 2.00" is placed by its 2.00, and the sizes are ordered by what was received.
    m_InvokeList.Bind(
        *this, "Horizontal Layout/ListView",
        {{{"name", "名称", 0.42f}, [](const Invoke& row) { return row.p_MsgName; }, By<&Invoke::p_MsgName>},
         {{"num", "次数", 0.12f},
          [](const Invoke& row) { return ToText(row.p_CallNum); },
          By<&Invoke::p_CallNum>},
         {{"time", "耗时", 0.2f},
          [](const Invoke& row) { return Format("{0:F2} / {1:F2}", row.p_NetTotalTime, row.p_TotalTime); },
          By<&Invoke::p_TotalTime>},
         {{"bytes", "字节", 0.26f},
          [](const Invoke& row) {
              return XUtility::FormatBytes(row.p_ReqSize) + " / " + XUtility::FormatBytes(row.p_ReceiverSize);
          },
          By<&Invoke::p_ReceiverSize>}},
        refresh);
    // These rows have a single time and a single size, so each column sorts by the very figure it
    // shows.
    m_CallList.Bind(
        *this, "Horizontal Layout/ListView_call",
        {{{"name", "名称", 0.42f}, [](const Call& row) { return row.p_MsgName; }, By<&Call::p_MsgName>},
         {{"num", "次数", 0.12f},
          [](const Call& row) { return ToText(row.p_CallNum); },
          By<&Call::p_CallNum>},
         {{"time", "耗时", 0.2f},
          [](const Call& row) { return Format("{0:F2}", row.p_TotalTime); },
          By<&Call::p_TotalTime>},
         {{"bytes", "字节", 0.26f},
          [](const Call& row) { return XUtility::FormatBytes(row.p_TotalReceiverSize); },
          By<&Call::p_TotalReceiverSize>}},
        refresh);
}

// Copies the values, so that the rows stay as they were while the profiler goes on counting. The
// keys are dropped; what the columns show is in the values.
template <class Map>
static auto ValuesOf(const Map& map)
{
    std::vector<typename Map::mapped_type> values;
    values.reserve(map.size());
    for (const auto& [key, value] : map)
        values.push_back(value);
    return values;
}

void XProfilerNetworkPage::Refresh()
{
    m_InvokeList.Show(ValuesOf(NetworkProfiler::allInvokeInfo()));
    m_CallList.Show(ValuesOf(NetworkProfiler::allCallInfo()));
    // The totals come from counters of their own and are not added up from the rows.
    m_TotalText->setText(Format("Total Sender/Receiver：{0} / {1}",
                                XUtility::FormatBytes(NetworkProfiler::m_TotalSenderBytes),
                                XUtility::FormatBytes(NetworkProfiler::m_TotalReceiverBytes)));
}
