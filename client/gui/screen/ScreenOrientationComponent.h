#pragma once

#include "engine/device/Screen.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Watches how the screen is turned and how large it is. Fits the interface to a new size and tells the
/// scripts.
class ScreenOrientationComponent : public Component
{
    REGISTERED(ScreenOrientationComponent)

public:
    static inline State<Action<std::int32_t>> onUpdateOrientation; ///< with the number of the new one
    static inline State<Action<>> resolutionRatioChange;           ///< once everything fits the new size

    /// For what places cameras of its own in the interface: called for each new size, from program start on.
    using Fit = void (*)();
    static void AddFit(Fit fit);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    static void FitScreen();

    std::int32_t curWidth = 0;
    std::int32_t curHeight = 0;
    ScreenOrientation currentOrientation = ScreenOrientation::Undetermined;
};
