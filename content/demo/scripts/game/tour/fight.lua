-- Walks up to the nearest beast and strikes at it until it lies.
local hands, world = require("game.tour.hands"), require("game.world")
local wait, press = hands.wait, hands.press

return function(valley)
    native.TimerManager.AddCoroutine(native.util.routine(function()
        wait(1.2)
        print_info("The tour walks")
    end))
    local beast = world.nearest(100)
    while beast and beast.health > 0 do
        local x, _, z = beast.entity:GetPosition()
        hands.walk(x - 1, z - 1)
        press(valley.widgets.strike.transform)
        wait(0.4)
        if beast.health < 100 and beast.health > 25 then
            print_info("The tour is in a fight")
        end
    end
    wait(1)
    print_info("The tour has won")
    press(valley.widgets.jump.transform)
    wait(0.45)
    print_info("The tour jumps")
    wait(1.5)
end
