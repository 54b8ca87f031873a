#pragma once

#include "engine/ui/Selectable.h"

namespace XGUI
{

/// Plays the click sound of the button on its object, after the button's state
/// and look.
class XButtonMusic : public Component, public PointerDownHandler, public PointerClickHandler
{
    REGISTERED(XButtonMusic)

public:
    /// Plays a sound of the interface; whoever owns the sounds fills it in.
    static inline void (*s_PlaySound)(const std::string& assetName, float volume) = [](const std::string&,
                                                                                       float) {};

    bool isEnable = true;
    // An empty one stands for the sound that everyone has there.
    std::string normalMusicName;
    std::string grayMusicName;
    std::string cancelMusicName; ///< for a click on a button that stays selected

    /// Chooses the normal sound by the button's sprite.
    void DefaultMusic();
    void PlayMusic();
    /// The sound of a click now.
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
