-- Gathers what lies near. A thumb leads the way there.
local hands = require("game.tour.hands")

return function(valley)
    hands.push(valley.view.transform:Find("Stick"), 25, -0.5)
    hands.wait(1)
    print_info("The tour has gathered")
end
