-- What the player has gathered.
local views = require("game.views")

local bag = {}

function bag.open()
    views.open("GUI_Panel_View.prefab", function(view, widgets)
        widgets.title.text = get_lan(21)
        widgets.close.onClick:AddListener(function()
            views.close(view)
        end)
    end)
end

return bag
