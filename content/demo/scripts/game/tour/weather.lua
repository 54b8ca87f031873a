-- Sees rain and snow over the lake, and the night.
local hands = require("game.tour.hands")

return function(valley)
    for i, mood in ipairs({ "rain", "snow", "night" }) do
        hands.press(valley.widgets.sky.transform)
        hands.wait(i == 1 and 4 or 6)
        print_info("The tour is in the " .. mood)
        hands.wait(0.5)
    end
    hands.press(valley.widgets.sky.transform)
    hands.wait(3)
end
