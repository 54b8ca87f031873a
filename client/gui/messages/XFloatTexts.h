#pragma once

#include "engine/ui/RectTransform.h"

class CanvasGroup;

namespace XGUI
{

class XTextMesh;

/// Shows short texts one after another that move up or down and fade.
class XFloatTexts : public Component
{
    REGISTERED(XFloatTexts)

public:
    enum class FloatDir : std::int32_t
    {
        UP = 0,
        DOWN = 1
    };

    float interval = 0.2f;  ///< between two texts, in seconds of real time
    float speed = 2;        ///< in units per second
    float fadeSpeed = 1;    ///< per second
    float fadeDelay = 0.1f; ///< before the fade, in seconds
    Vector2 startPos{0};

    void Show(const std::string& text);
    /// Removes the texts that are still waiting.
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
        double birthTime = 0; ///< start of the fade
    };

    FloatData Take();
    /// False once it has faded out.
    bool Move(FloatData& shown) const;

    bool showEditor = false;  ///< shows examples, for developers
    Ref<XTextMesh> template_; ///< copied for each text
    FloatDir direction = FloatDir::UP;
    std::deque<std::string> waits;
    std::deque<FloatData> floats;
    std::vector<FloatData> loops; ///< unused texts
    double markInterval = 0;      ///< time of the last text
};

} // namespace XGUI

ENUMERATION(XGUI::XFloatTexts::FloatDir)
