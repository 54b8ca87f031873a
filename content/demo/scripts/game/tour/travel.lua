-- Rides, flies over the lake, swims and dives, and leaps from one gate to the other.
local hands, travel = require("game.tour.hands"), require("game.travel")
local wait, press = hands.wait, hands.press

return function(valley)
    local widgets = valley.widgets
    hands.walk(24, -2)
    press(widgets.ride.transform)
    wait(1.5)
    hands.walk(24, 12, function() print_info("The tour rides") end)
    press(widgets.ride.transform)
    wait(0.5)
    press(widgets.jump.transform)
    press(widgets.fly.transform) -- in mid-jump
    wait(2.5)
    hands.walk(6, 3, function() print_info("The tour flies") end)
    press(widgets.fly.transform)
    wait(2)
    print_info("The tour swims")
    press(widgets.down.transform, 1.5)
    hands.walk(0, 0, function() print_info("The tour dives") end)
    press(widgets.up.transform, 2.5)
    hands.walk(23, -4)
    hands.walk(16, -21)
    hands.walk(0, -20.5) -- into the gate
    hands.await(function() return select(4, travel.place()) > 18 end)
    wait(1)
    print_info("The tour has travelled by " .. travel.place())
end
