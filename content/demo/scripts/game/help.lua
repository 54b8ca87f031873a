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

function help.open()
    views.open("GUI_Help_View.prefab", function(opened, widgets)
        help.close() -- a second tap may have opened another
        view = opened
        widgets.close.onClick:AddListener(help.close)
    end, help.close)
end

return help
