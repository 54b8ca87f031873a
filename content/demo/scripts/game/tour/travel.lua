-- Rides, flies over the lake, swims and dives.
local hands, travel = require("game.tour.hands"), require("game.travel")
local wait, press = hands.wait, hands.press

local function hold(button, seconds)
    local point = native.XCamera.guiCamera:WorldToScreenPoint(button.transform.position)
    native.Input.PostMousePosition(native.Vector2(point.x, point.y))
    wait(0.1)
    native.Input.PostMouseButton(0, true)
    wait(seconds)
    native.Input.PostMouseButton(0, false)
end

return function(valley)
    local widgets = valley.widgets
    hands.walk(24, -2)
    press(widgets.ride.transform)
    wait(1.5)
    hands.walk(24, 12, function() print_info("The tour rides") end)
    press(widgets.ride.transform)
    wait(0.5)
    press(widgets.fly.transform)
    wait(1.5)
    hands.walk(6, 3, function() print_info("The tour flies") end)
    press(widgets.fly.transform)
    wait(2)
    print_info("The tour swims")
    hold(widgets.down, 1.5)
    hands.walk(0, 0, function() print_info("The tour dives") end)
    hold(widgets.up, 2.5)
    hands.walk(23, -4)
    wait(1)
    print_info("The tour has travelled by " .. travel.place())
end
