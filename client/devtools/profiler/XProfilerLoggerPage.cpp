#include "client/devtools/profiler/XProfilerLoggerPage.h"

#include "client/devtools/profiler/Part.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

using Page = XProfilerLoggerPage;
using XGUI::XButton;

REGISTER(XProfilerLoggerPage, Component)
{
    c.Operation<&Page::EnableLogger>("EnableLogger");
    c.Operation<&Page::DisabledLogger>("DisabledLogger");
    c.Operation<&Page::ScrollTop>("ScrollTop");
    c.Operation<&Page::ScrollBottom>("ScrollBottom");
    c.Operation<&Page::ClearList>("ClearList");
    c.Operation<&Page::OnClickFilter>("OnClickFilter");
}

static const AtStart s_resets = [] { Frame::Add(Phase::Reset, &Page::Reset); };

Page::Lines Page::s_RecordLogs;
Page::Lines Page::s_ShowRecordLogs;

namespace
{
enum class Kind : std::int32_t
{
    Plain = 1, ///< the numbers of their filters
    Warning = 2,
    Error = 3
};

Kind KindOf(Log::Level level)
{
    return level == Log::Level::Info      ? Kind::Plain
           : level == Log::Level::Warning ? Kind::Warning
                                          : Kind::Error;
}

const char* ColorOf(Log::Level level)
{
    constexpr const char* c_colors[] = {"FFFFFF", "FFEB04", "FF0000"};
    return c_colors[std::int32_t(KindOf(level)) - 1];
}
} // namespace

ObjectPool<Page::LoggerInfo>& Page::s_Pool()
{
    static ObjectPool<LoggerInfo> pool;
    return pool;
}

void Page::EnableLogger()
{
    s_IsEnableLogger = true;
    Log::onLine.Add(&OnlogMessageReceived);
}

void Page::DisabledLogger()
{
    if (s_IsEnableLogger)
        Log::onLine.Remove(&OnlogMessageReceived);
}

void Page::OnlogMessageReceived(std::string message, std::string stackTrace, Log::Level type)
{
    if (s_RecordLogs.size() >= m_MaxLogNum)
    {
        LoggerInfo* oldest = s_RecordLogs.front();
        s_RecordLogs.pop_front();
        if (!s_ShowRecordLogs.empty() && s_ShowRecordLogs.front() == oldest)
        {
            s_ShowRecordLogs.pop_front();
            s_IsChange = true;
        }
        s_Pool().Release(oldest);
    }
    constexpr std::size_t c_longest = 2000;
    if (message.size() > c_longest && Utf8::Utf16Length(message) > c_longest)
        message.resize(Utf8::Utf16Prefix(message, c_longest - 1).size());

    LoggerInfo* line = s_Pool().Get();
    line->p_Message = std::move(message);
    line->p_StackTrace = std::move(stackTrace);
    line->p_LogType = type;
    line->number = ++s_count.stored();
    s_RecordLogs.push_back(line);
    if (!IsShown(*line))
        return;
    s_ShowRecordLogs.push_back(line);
    s_IsChange = true;
}

bool Page::IsShown(const LoggerInfo& line)
{
    return m_FilterIndex == 0 || m_FilterIndex == std::int32_t(KindOf(line.p_LogType));
}

void Page::Start()
{
    constexpr const char* c_list = "Horizontal Layout/ListView";
    m_LogList = &Part<XGUI::XListView>(*this, c_list);
    m_XScroll = &Part<XGUI::XScrollRect>(*this, c_list);
    m_DetailsText = &Part<Text>(*this, "Horizontal Layout/Scroll View/Viewport/Content");
    m_LogList->onUpdateRenderer()->AddListener(
        [self = Ref<Page>(this)](XGUI::XListView::ListItemRenderer* item)
        {
            if (self && item->gameObject())
                self->FillRow(*item->gameObject(), item->index());
        });

    const std::string buttons = "Horizontal Layout/Buttons/";
    Part<XButton>(*this, buttons + "top").onClick->AddListener(this, &Page::ScrollTop);
    Part<XButton>(*this, buttons + "bottom").onClick->AddListener(this, &Page::ScrollBottom);
    Part<XButton>(*this, buttons + "clear").onClick->AddListener(this, &Page::ClearList);
    constexpr std::int32_t c_filters = 4;
    for (std::int32_t i = 0; i < c_filters; ++i)
    {
        auto& button = Part<XButton>(*this, buttons + "btn" + std::to_string(i));
        button.onSelect->AddListener(
            [self = Ref<Page>(this), i]
            {
                if (self)
                    self->OnClickFilter(i);
            });
        if (i == 0)
            button.setIsSelected(true);
    }
    s_IsChange = true;
}

void Page::OnClickFilter(std::int32_t filter)
{
    m_FilterIndex = filter;
    s_ShowRecordLogs.clear();
    for (LoggerInfo* line : s_RecordLogs)
        if (IsShown(*line))
            s_ShowRecordLogs.push_back(line);
    s_IsChange = true;
}

void Page::ClearList()
{
    Forget();
    s_IsChange = true;
}

/// What was kept goes for good; the pool makes new ones.
void Page::Forget()
{
    s_ShowRecordLogs.clear();
    for (LoggerInfo* line : std::exchange(s_RecordLogs, {}))
        s_Pool().Release(line);
    s_Pool().ClearAll();
}

void Page::ScrollTop()
{
    m_XScroll->ScrollToTop(0.1f);
}

void Page::ScrollBottom()
{
    m_XScroll->ScrollToBottom(0.1f);
}

void Page::Update()
{
    if (!std::exchange(s_IsChange.stored(), false))
        return;
    m_LogList->setDataCount(static_cast<int>(s_ShowRecordLogs.size()));
    m_LogList->ForceRefresh();
}

void Page::FillRow(SceneObject& row, int index)
{
    if (index < 0 || static_cast<std::size_t>(index) >= s_ShowRecordLogs.size())
        return;
    const LoggerInfo& line = *s_ShowRecordLogs[static_cast<std::size_t>(index)];
    if (Text* text = EngineExtension::FindComponent<Text>(*row.transform(), "Text"))
        text->setText(
            Format("<color=#{0}>{1}</color>", ColorOf(line.p_LogType),
                   line.p_Message.substr(0, line.p_Message.find('\n')))); // a row has room for one line
    auto* toggle = row.GetComponent<Toggle>();
    if (!toggle)
        return;
    toggle->onValueChanged->RemoveAllListeners();
    toggle->SetIsOnWithoutNotify(line.number == m_shownNumber);
    toggle->onValueChanged->AddListener(
        [self = Ref<Page>(this), number = line.number](bool isOn)
        {
            if (self && isOn)
                self->ShowDetails(number);
        });
}

void Page::ShowDetails(std::int64_t number)
{
    const auto found = std::ranges::lower_bound(s_RecordLogs, number, {}, &LoggerInfo::number);
    if (found == s_RecordLogs.end() || (*found)->number != number)
        return;
    m_shownNumber = number;
    m_DetailsText->setText(Format("{0}\n\n{1}", (*found)->p_Message, (*found)->p_StackTrace));
}

void Page::OnDestroy()
{
    DisabledLogger();
    Forget();
}

void Page::Reset()
{
    Log::onLine.Remove(&OnlogMessageReceived);
    Forget();
}
