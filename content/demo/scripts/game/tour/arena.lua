-- Watches the ten fighters.
local hands = require("game.tour.hands")

return function(valley)
    hands.press(valley.widgets.arena.transform)
    hands.wait(3)
    print_info("The tour is in the arena")
    local blow = hands.await(function()
        local texts = native.Ft_HUDTextManager.instance
        return texts and texts.sceneObject:GetComponentInChildren("Ft_Text")
    end, 60)
    print_info("The tour sees a blow of " .. blow:GetComponent("XGUI::XTextMesh").text)
    hands.await(function() return valley.view.activeSelf end, 120)
    hands.wait(1)
end
