-- Sees rain and snow over the lake.
local hands = require("game.tour.hands")

return function(valley)
    hands.walk(24, 2)
    hands.press(valley.widgets.sky.transform)
    hands.wait(4)
    print_info("The tour is in the rain")
    hands.wait(0.5)
    hands.press(valley.widgets.sky.transform)
    hands.wait(8)
    print_info("The tour is in the snow")
    hands.wait(0.5)
end
