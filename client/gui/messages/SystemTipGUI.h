#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

#include <deque>
#include <set>

class CanvasGroup;
class RectTransform;
class Text;

/// Short floating messages above everything else. They stack upwards from the middle of the screen; what finds
/// no place waits for its turn.
class SystemTipGUI : public Component
{
    REGISTERED(SystemTipGUI)

public:
    static State<std::int32_t> s_MaxTipNum; ///< at once
    static State<std::int32_t> s_FontSize;  ///< of texts made from now on
    static State<std::int32_t> s_DelayTime; ///< seconds until a tip fades

    /// Made on first use; lives for the whole run.
    static SystemTipGUI* Instance();
    /// Only development builds show it, unless forced. From the first forced one on, tips are smaller and stay
    /// for less time.
    static void ShowTip(const std::string& content, bool fore = false);
    /// Once, however often the same text comes while it waits or shows.
    void Add(const std::string& tip);

private:
    struct TextGUI
    {
        Ref<RectTransform> p_Transform;
        Ref<Text> p_Text;
        Ref<CanvasGroup> p_CanvasGroup;
    };

    void PlayTipOne();
    TextGUI TakeTextGUI();
    TextGUI CreateTextGUI();
    void OnFadeComplete(const TextGUI& tip, const std::string& text);

    std::deque<TextGUI> m_Pool;
    std::vector<TextGUI> m_Curr; ///< on the screen, the oldest first
    std::deque<std::string> m_Queue;
    std::set<std::string> m_Showings;
    float m_Spos = 80; ///< the foot of the stack, above the middle of the screen
};
