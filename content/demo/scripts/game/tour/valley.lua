-- Gathers what lies near.
local hands = require("game.tour.hands")

return function()
    hands.walk(25, -0.5)
    hands.wait(1)
    print_info("The tour has gathered")
end
