-- Watches the ten fighters.
local hands = require("game.tour.hands")

return function(valley)
    hands.press(valley.widgets.arena.transform)
    hands.wait(3)
    print_info("The tour is in the arena")
    hands.await(function() return valley.view.activeSelf end, 120)
    hands.wait(1)
end
