-- Every kind of screen that the widgets make, one after the other: ./run -- gallery
-- With "tour" it turns the pages by itself, scrolls, and leaves.
local AssetUtility, XHotSpot = native.AssetManagement.AssetUtility, native.XGUI.XHotSpot
local routines = require("game.routines")
local views = require("game.views")
local parts = require("game.gallery.parts")
local lists = require("game.gallery.lists")
local messages = require("game.gallery.messages")
local scenes = require("game.gallery.scenes")

-- A page fills the area. It may give back its scroll view, or something more to do.
local pages = {
    { "Bag", lists.bag },
    { "Chat", require("game.gallery.chat") },
    { "Tree", lists.tree },
    { "Tabs", lists.tabs },
    { "Ring", lists.ring },
    { "Gifts", lists.gifts },
    { "Toasts", messages.toasts },
    { "Typing", messages.typing },
    { "Guide", messages.guide },
    { "Places", scenes.places },
    { "Map", scenes.map },
}

local gallery = {}
local widgets, shown, more
local assets = {}

--- Takes the last page away, however far it had come.
local function show(page)
    if shown then
        shown:DestroyNow()
    end
    local area = parts.rect(widgets.area.transform, page[1], 1000, 680)
    shown = area.sceneObject
    XHotSpot.SetHotSpotActive("gallery/" .. page[1], false)
    more = page[2](area, widgets, assets)
end

--- A button with a dot until its page was seen.
local function addButton(page)
    local button = parts.button(widgets.menu.transform, page[1], 160, 52, 0, 0, function()
        show(page)
    end)
    local dot = parts.rect(button.transform, "Dot", 18, 18, 70, 16)
    local image = dot.sceneObject:AddComponent("XGUI::XImage")
    image.autoSetNativeSize, image.spriteAssetName = false, "dot.png"
    local badge = dot.sceneObject:AddComponent("XGUI::XHotSpot")
    badge.hotName = "gallery/" .. page[1]
    badge.OnStateChange = function(isOn)
        image.visible = isOn
    end
    XHotSpot.SetHotSpotActive("gallery/" .. page[1], true)
    return button
end

--- At least so long, and on a slow machine until as many frames have passed as a quick one shows.
local function wait(seconds)
    local stop, frames = native.Clock.time + seconds, seconds * 30
    while native.Clock.time < stop or frames > 0 do
        frames = frames - 1
        coroutine.yield()
    end
end

--- Seconds in which the page is there, then something happens in it.
local function turnPages()
    wait(2) -- until nothing of the launch covers them
    for _, page in ipairs(pages) do
        show(page)
        wait(1.5)
        if type(more) == "function" then
            more()
        elseif more then
            more:ScrollToPosition(native.Vector2(0, 5000), 0.2)
        end
        wait(1.5)
        print_info("The gallery shows " .. page[1])
        wait(0.3)
    end
    for _ = 1, 3 do -- closed in the middle of loading
        for _, page in ipairs(pages) do
            show(page)
            coroutine.yield()
        end
    end
    wait(0.5)
    print_info("The gallery is through")
    native.Application.Quit()
end

function gallery.open(isTour)
    local loader = AssetUtility.LoadAsset("dot.png", native.Sprite)
    loader.onComplete = function()
        assets.dot = loader:Instantiate()
        views.open("GUI_Gallery_View.prefab", function(_, found)
            widgets = found
            for _, page in ipairs(pages) do
                addButton(page)
            end
            show(pages[1])
            if isTour then
                routines.start(turnPages)
            end
        end)
    end
end

return gallery
