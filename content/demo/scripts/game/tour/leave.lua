-- Logs out, back to the login screen.
local hands, settings = require("game.tour.hands"), require("game.settings")

return function(valley)
    hands.press(valley.widgets.settings.transform)
    hands.await(function() return settings.widgets end)
    hands.wait(0.5)
    hands.press(settings.widgets.leave.transform)
    hands.wait(2)
    print_info("The tour has logged out")
end
