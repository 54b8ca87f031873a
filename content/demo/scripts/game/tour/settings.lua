-- Goes through all levels of quality, and turns the music down and up again.
local hands, settings = require("game.tour.hands"), require("game.settings")

return function(valley)
    hands.press(valley.widgets.settings.transform)
    hands.await(function() return settings.widgets end)
    hands.wait(0.5)
    print_info("The tour sees the settings")
    local levels = settings.widgets.quality.transform
    local before = native.QualityManager.currentLevelInt
    for i = 0, levels.childCount - 1 do
        hands.press(levels:GetChild(i))
        hands.wait(0.5)
        print_info("The tour sees quality " .. native.QualityManager.currentLevelInt)
    end
    hands.press(levels:GetChild(before - 1))
    hands.press(settings.widgets.music.transform)
    hands.wait(0.3)
    print_info(("The tour hears music at %.0f dB"):format(native.AudioManager.GetVolume("MusicVolume")))
    settings.widgets.music.value = 1
    hands.press(settings.widgets.close.transform)
    hands.wait(0.5)
end
