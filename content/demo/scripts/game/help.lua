-- The keys, and the signs on the little map, to look up.
local views = require("game.views")

local help = {}
local view

function help.close()
    if view then
        views.close(view)
        view = nil
    end
end

--- The key that opens it closes it too.
function help.open()
    if view then
        return help.close()
    end
    views.open("GUI_Help_View.prefab", function(opened, widgets)
        view = opened
        widgets.close.onClick:AddListener(help.close)
    end, help.close)
end

return help
