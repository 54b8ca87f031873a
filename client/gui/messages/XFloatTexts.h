#pragma once

#include "engine/ui/RectTransform.h"

class CanvasGroup;

namespace XGUI
{

class XTextMesh;

/// Lets short texts rise or fall one after another, and fade.
class XFloatTexts : public Component
{
    REGISTERED(XFloatTexts)

public:
    enum class FloatDir : std::int32_t
    {
        UP = 0,
        DOWN = 1
    };

    float interval = 0.2f;  ///< seconds of real time between two texts
    float speed = 2;        ///< units a second
    float fadeSpeed = 1;    ///< a second
    float fadeDelay = 0.1f; ///< seconds before it fades
    Vector2 startPos{0};

    void Show(const std::string& text);
    /// Forgets those that are not on the screen yet.
    void Clear() { waits.clear(); }

protected:
    void OnCreate() override;
    void Update() override;

private:
    struct FloatData
    {
        Ref<XTextMesh> text;
        Ref<RectTransform> rect;
        Ref<CanvasGroup> canvsgroup;
        Vector2 position{0};
        float alpha = 1;
        double birthTime = 0; ///< it fades from then on
    };

    FloatData Take();
    /// False once it has faded away.
    bool Move(FloatData& shown) const;

    bool showEditor = false;  ///< shows samples, for developers
    Ref<XTextMesh> template_; ///< that the others are copies of
    FloatDir direction = FloatDir::UP;
    std::deque<std::string> waits;
    std::deque<FloatData> floats;
    std::vector<FloatData> loops; ///< to be used again
    double markInterval = 0;      ///< when the last one left the queue
};

} // namespace XGUI

ENUMERATION(XGUI::XFloatTexts::FloatDir)
