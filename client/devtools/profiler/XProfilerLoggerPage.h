#pragma once

#include "client/core/ObjectPool.h"
#include "engine/objects/Component.h"
#include "engine/objects/Log.h"
#include "engine/objects/State.h"

class Text;
namespace XGUI
{
class XListView;
class XScrollRect;
} // namespace XGUI

/// Shows the latest lines of the log. They are collected from the moment the overlay exists, page or no page.
class XProfilerLoggerPage : public Component
{
    REGISTERED(XProfilerLoggerPage)

public:
    struct LoggerInfo
    {
        std::string p_Message;
        std::string p_StackTrace;
        Log::Level p_LogType = Log::Level::Info;
        std::int64_t number = 0; ///< counts all lines, so that a row knows whether its own is still kept
    };
    using Lines = std::deque<LoggerInfo*>;

    static constexpr std::size_t m_MaxLogNum = 999;

    /// Begins to listen. Twice listens twice.
    static void EnableLogger();
    static void DisabledLogger();
    static void OnlogMessageReceived(std::string message, std::string stackTrace, Log::Level type);

    static const Lines& recordLogs() { return s_RecordLogs; } ///< the oldest first, as the next
    static const Lines& showRecordLogs() { return s_ShowRecordLogs; }

    void ScrollTop();
    void ScrollBottom();
    void ClearList();
    /// 0 all, 1 plain lines, 2 warnings, 3 errors of any kind.
    void OnClickFilter(std::int32_t filter);

    /// As at program start.
    static void Reset();

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    static bool IsShown(const LoggerInfo& line);
    static void Forget();
    void FillRow(SceneObject& row, int index);
    void ShowDetails(std::int64_t number);

    static ObjectPool<LoggerInfo>& s_Pool();
    static Lines s_RecordLogs;
    static Lines s_ShowRecordLogs;
    static inline State<bool> s_IsChange = false;
    static inline State<bool> s_IsEnableLogger = false;
    static inline State<std::int32_t> m_FilterIndex = 0;
    static inline State<std::int64_t> s_count = 0;

    Ref<XGUI::XListView> m_LogList;
    Ref<XGUI::XScrollRect> m_XScroll;
    Ref<Text> m_DetailsText;
    std::int64_t m_shownNumber = 0; ///< of the line whose details are shown
};
