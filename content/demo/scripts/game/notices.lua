-- Short messages at the upper edge, where they cover no window.
local routines = require("game.routines")
local views = require("game.views")

local notices = {}

local SECONDS, FADE = 2.5, 0.5
local ASIDE = 78 -- from the screen's middle to that of the room between the chat and the valley's buttons

local root, isLoading
local shown = {} -- when each text goes, by the text

local function add(text)
    local line = native.SceneObject.Instantiate(root.transform:Find("Notice").sceneObject, root.transform)
    line:SetActive(true)
    line.transform:Find("Text"):GetComponent("XGUI::XTextMesh").text = text
    local group = line:GetComponent("CanvasGroup")
    routines.start(function()
        while native.Clock.unscaledTime < shown[text] do
            group.alpha = math.min((shown[text] - native.Clock.unscaledTime) / FADE, 1)
            root.transform.anchoredPosition = native.Vector2(views.find("GUI_Chat_View.prefab") and ASIDE or 0, -10)
            coroutine.yield()
        end
        shown[text] = nil
        native.Object.Destroy(line)
    end)
end

--- A text that is there already stays for longer.
function notices.show(text)
    local isNew = not shown[text]
    shown[text] = native.Clock.unscaledTime + SECONDS
    if isNew and root then
        add(text)
    end
    if root or isLoading then
        return
    end
    isLoading = true
    local layer = native.XGUIManager.Instance:LuaInitLayer(2, "Notices", 2, 1)
    local loader = native.AssetManagement.AssetUtility.LoadAsset("GUI_Notices_View.prefab", native.SceneObject)
    loader.onComplete = function()
        root = loader:Instantiate(layer.transform)
        for waiting in pairs(shown) do
            shown[waiting] = native.Clock.unscaledTime + SECONDS
            add(waiting)
        end
    end
end

return notices
