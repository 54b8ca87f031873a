-- What the players say to each other.
local views = require("game.views")

local chat = {}

function chat.open()
    views.open("GUI_Panel_View.prefab", function(view, widgets)
        widgets.title.text = get_lan(22)
        widgets.close.onClick:AddListener(function()
            views.close(view)
        end)
    end)
end

return chat
