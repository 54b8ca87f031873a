#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

#include <deque>
#include <set>

class CanvasGroup;
class RectTransform;
class Text;

/// Short floating messages on top of everything else. They stack upwards from the middle of the screen; further ones
/// wait.
class SystemTipGUI : public Component
{
    REGISTERED(SystemTipGUI)

public:
    static State<std::int32_t> s_MaxTipNum; ///< at the same time
    static State<std::int32_t> s_FontSize;  ///< for new texts
    static State<std::int32_t> s_DelayTime; ///< seconds until a tip fades

    /// Created at the first use; never destroyed.
    static SystemTipGUI* Instance();
    /// Shows a tip. Only development builds show tips that are not forced. After the first forced one, tips are
    /// smaller and disappear sooner.
    static void ShowTip(const std::string& content, bool fore = false);
    /// Adds a tip, unless the same text is waiting or visible.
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
    std::vector<TextGUI> m_Curr; ///< visible, oldest first
    std::deque<std::string> m_Queue;
    std::set<std::string> m_Showings;
    float m_Spos = 80; ///< lower end of the stack, above the middle of the screen
};
