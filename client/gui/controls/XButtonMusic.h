#pragma once

#include "engine/ui/Selectable.h"

namespace XGUI
{

/// Plays the click sound of the button on its object, depending on the button's state and style.
class XButtonMusic : public Component, public PointerDownHandler, public PointerClickHandler
{
    REGISTERED(XButtonMusic)

public:
    /// Plays a sound of the interface. Set by the audio code.
    static inline void (*s_PlaySound)(const std::string& assetName, float volume) = [](const std::string&,
                                                                                       float) {};

    bool isEnable = true;
    // Sound assets; empty for the default sounds.
    std::string normalMusicName;
    std::string grayMusicName;
    std::string cancelMusicName; ///< for clicks on a button that stays selected

    /// Chooses the normal sound by the button's sprite.
    void DefaultMusic();
    void PlayMusic();
    /// Sound that a click would play now.
    const std::string& ClickMusic() const;
    void PlayMusic(const std::string& name);

    void OnPointerDown(PointerEvent&) override {}
    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnCreate() override;

private:
    bool IsGray() const;
    bool IsTip() const;
    bool IsCancelled() const;

    std::string defaultMusic;
};

} // namespace XGUI
