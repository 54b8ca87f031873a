-- What players may set.
local views = require("game.views")

local settings = {}

function settings.open()
    views.open("GUI_Panel_View.prefab", function(view, widgets)
        widgets.title.text = get_lan(23)
        widgets.close.onClick:AddListener(function()
            views.close(view)
        end)
    end)
end

return settings
