-- Touches the nearest beast to choose it, runs up to it and strikes at it until it lies.
local hands, routines, world = require("game.tour.hands"), require("game.routines"), require("game.world")
local wait, press = hands.wait, hands.press

return function(valley)
    routines.start(function()
        wait(1.2)
        print_info("The tour walks")
    end)
    local beast = hands.await(function() return world.nearest(100) end)
    hands.walk(21, 9)
    for _ = 1, 8 do -- it may have moved on
        if not world.chosen() then
            hands.touch(native.XCamera.mainCamera, beast.entity.transform.position + native.Vector3(0, 1, 0))
            wait(0.5)
        end
    end
    beast = world.chosen() or beast
    print_info("The tour has chosen " .. beast.name)
    hands.await(function()
        beast = world.chosen() or world.nearest(100) or beast -- another player may have felled the last one
        press(valley.widgets.strike.transform)
        wait(0.4)
        if beast.health < 100 and beast.health > 25 then
            print_info("The tour is in a fight")
        end
        return beast.health == 0
    end)
    wait(1)
    print_info("The tour has won")
    press(valley.widgets.jump.transform)
    wait(0.45)
    print_info("The tour jumps")
    wait(1.5)
end
