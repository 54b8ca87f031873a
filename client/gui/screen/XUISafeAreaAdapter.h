#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Requests the insets of the device's notch, and sets the offsets of `UIAdpat`.
class XUISafeAreaAdapter : public Component
{
    REGISTERED(XUISafeAreaAdapter)

public:
    /// Types of phones, used by content only.
    enum class Mode : std::int32_t
    {
        NORMAL = 0,
        INPHONE_XL = 1,
        INPHONE_XR = 2
    };

    static inline State<Vector2> referenceResolution = Vector2(1280, 720);
    static inline State<Rect> referenceSafeArea; ///< in units of the reference resolution

    static void GetScreenAdaptation();
    /// Reads left and right inset, width and height of the screen, in pixels, as in "100|0|2400|1080". Other texts
    /// are ignored.
    static void OnAdapterHandler(std::string answer);
    /// Calculates the safe area; false when nothing needs to be adapted.
    static bool CheckSafeArea(float x = 0, float y = 0, float width = 0, float height = 0);
    static void AdjustLayout();

protected:
    void Start() override;
};

ENUMERATION(XUISafeAreaAdapter::Mode)
