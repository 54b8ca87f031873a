#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Asks the device for the insets of its notch, and turns the answer into the offsets of `UIAdpat`.
class XUISafeAreaAdapter : public Component
{
    REGISTERED(XUISafeAreaAdapter)

public:
    /// Kinds of phones, for content; nothing depends on them.
    enum class Mode : std::int32_t
    {
        NORMAL = 0,
        INPHONE_XL = 1,
        INPHONE_XR = 2
    };

    static inline State<Vector2> referenceResolution = Vector2(1280, 720);
    static inline State<Rect> referenceSafeArea; ///< in units of that resolution

    static void GetScreenAdaptation();
    /// Left and right inset, width and height of the screen, in pixels, with "|" between them. Anything else
    /// is ignored.
    static void OnAdapterHandler(std::string answer);
    /// Finds the safe area; false when there is nothing to adapt to.
    static bool CheckSafeArea(float x = 0, float y = 0, float width = 0, float height = 0);
    static void AdjustLayout();

protected:
    void Start() override;
};

ENUMERATION(XUISafeAreaAdapter::Mode)
