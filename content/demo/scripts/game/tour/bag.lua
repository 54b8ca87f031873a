-- Looks at what was found: chooses a thing, shows it to the others and uses it.
local bag, hands = require("game.bag"), require("game.tour.hands")

return function(valley)
    local names = { "mushroom", "mushroom", "flower", "crystal" }
    for _, name in ipairs(names) do
        bag.add(name)
    end
    hands.wait(0.5)
    print_info("The tour has a dot on the bag")
    hands.press(valley.widgets.bag.transform)
    hands.await(function() return bag.widgets end)
    hands.wait(0.5)
    local crystal -- of coins there may be hundreds
    for i, name in ipairs(bag.names()) do
        crystal = name == "crystal" and i - 1 or crystal
    end
    hands.press(bag.widgets.list:GetItemRenderer(crystal).transform)
    hands.wait(0.6)
    print_info("The tour looks into the bag")
    local kinds = #bag.names()
    repeat
        hands.press(bag.widgets.use.transform)
        hands.wait(0.6)
    until not bag.widgets.card.activeSelf
    assert(#bag.names() == kinds - 1, "A tap has used another thing")
    hands.press(bag.widgets.list:GetItemRenderer(0).transform)
    hands.wait(0.5)
    -- Two thumbs are lifted at once: the second one finds the window closed.
    local strokes = {}
    for i, name in ipairs({ "close", "use" }) do
        local place = hands.middle(bag.widgets[name].transform)
        strokes[i] = { from = place, to = place }
    end
    hands.strokes(strokes)
    hands.wait(0.5)
end
