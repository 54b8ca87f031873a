-- Runs for coins, with a jump each second.
local hands, race = require("game.tour.hands"), require("game.race")
local Input, Key = native.Input, native.Key

return function(valley)
    hands.press(valley.widgets.race.transform)
    while valley.view.activeSelf or not race.widgets do
        coroutine.yield()
    end
    hands.wait(1)
    for i = 1, 60 do
        local game = native.TinyGame.TinyGameManager.instance
        if not game or valley.view.activeSelf then
            break
        end
        local x = game:GetPlayerPos().x - 2000
        Input.PostKey(Key.Space, true)
        hands.wait(0.1)
        Input.PostKey(Key.Space, false)
        hands.wait(0.9)
        if i % 4 == 1 then
            print_info(("The tour races %d at %.1f"):format(i, x))
        end
    end
    hands.wait(2)
    print_info("The tour has raced")
end
