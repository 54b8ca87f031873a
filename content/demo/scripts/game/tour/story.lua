-- Hears the old friend out, and is quick when asked to be.
local hands, story = require("game.tour.hands"), require("game.story")
local Input, Phase = native.Input, native.TouchPhase
local wait, press = hands.wait, hands.press

return function(valley)
    local camera, finger = native.XCamera.mainCamera.transform, native.Vector2(native.Screen.width, native.Screen.height) * 0.5
    Input.PostTouch(0, Phase.Began, finger) -- and is held
    press(valley.widgets.talk.transform)
    hands.await(function() return story.line == 1 end)
    wait(1)
    local yaw = camera.eulerAngles.y
    Input.PostTouch(0, Phase.Moved, finger * 0.5)
    wait(0.5)
    Input.PostTouch(0, Phase.Ended, finger * 0.5)
    assert(math.abs(camera.eulerAngles.y - yaw) < 1, "A finger has turned the valley behind the story")
    for i = 1, 3 do
        print_info("The tour hears line " .. i)
        local panel = story.widgets.skip.transform.parent:Find("Panel")
        press(panel)
        wait(i == 2 and 1.7 or 3)
        if i == 2 then
            print_info("The tour is asked for a tap")
            press(panel)
            wait(2)
        end
    end
    hands.await(function() return story.line == 4 end, 60)
    wait(1.5)
    print_info("The tour hears line 4")
    press(story.widgets.skip.transform.parent:Find("Panel"))
    wait(4)
    print_info("The tour is back")
end
