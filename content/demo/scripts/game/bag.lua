-- What the player has gathered: a grid of things, and a card for the chosen one. New things have a dot until they were
-- chosen, and so has the button that leads here. All is kept on the device, for each account.
local LocalPrefs, XHotSpot = native.LocalPrefs, native.XGUI.XHotSpot
local connection = require("game.connection")
local notices = require("game.notices")
local sound = require("game.sound")
local things = require("game.things")
local views = require("game.views")
local world = require("game.world")

local bag = {}

local names, counts = {}, {} -- the things in their order, and how many there are of each
local view, widgets, chosen

local function dot(name)
    return "bag/" .. name -- the dot of "bag" shows while any below it does
end

local function save()
    local words = {}
    for i, name in ipairs(names) do
        words[i] = ("%s=%d%s"):format(name, counts[name], XHotSpot.IsShowing(dot(name)) and "!" or "")
    end
    LocalPrefs.SetString("bag." .. connection.account, table.concat(words, ";"))
end

--- Takes out what the account had when it played last. From now on all that the player finds comes in.
function bag.start()
    for _, name in ipairs(names) do
        XHotSpot.SetHotSpotActive(dot(name), false)
    end
    names, counts = {}, {}
    for name, count, isNew in LocalPrefs.GetString("bag." .. connection.account):gmatch("([^=;]+)=(%d+)(!?)") do
        names[#names + 1], counts[name] = name, tonumber(count)
        things.prepare(name)
        XHotSpot.SetHotSpotActive(dot(name), isNew == "!")
    end
    function world.onGather(name, count)
        sound.near("find.wav")
        notices.show(get_lan(count and 196 or 24):format(things.title(name), count))
        bag.add(name, count)
    end
end

--- Fills the cells in view again, and the card.
local function show()
    if not view then
        return
    end
    widgets.list.dataCount = #names
    widgets.list:ForceRefresh()
    widgets.empty:SetActive(#names == 0)
    widgets.card:SetActive(chosen ~= nil)
    if chosen then
        things.show(widgets, chosen)
    end
end

local function choose(name)
    chosen = name
    if name then
        XHotSpot.SetHotSpotActive(dot(name), false)
    end
    show()
    save()
end

--- One of them, or so many.
function bag.add(name, count)
    if not counts[name] then
        names[#names + 1] = name
        things.prepare(name)
    end
    counts[name] = (counts[name] or 0) + (count or 1)
    XHotSpot.SetHotSpotActive(dot(name), true)
    show()
    save()
end

--- Takes one out. Nothing is chosen after the last of its kind, so that the next tap does not meet another thing.
function bag.remove(name)
    counts[name] = counts[name] - 1
    if counts[name] > 0 then
        return choose(name)
    end
    counts[name] = nil
    for i, other in ipairs(names) do
        if other == name then
            table.remove(names, i)
            return choose()
        end
    end
end

--- The names of all things, as the chat offers them.
function bag.names()
    return names
end

--- Finds a cell's widgets once; the list uses its cells again and again.
local function makeCell(item, cells)
    local root = item.transform
    local function find(name, class)
        return root:Find(name):GetComponent("XGUI::" .. class)
    end
    cells[item.instanceID] = {
        frame = root:Find("Frame").sceneObject,
        icon = find("Icon", "XImage"),
        count = find("Count", "XTextMesh"),
        name = find("Name", "XTextMesh"),
        dot = item.gameObject:GetComponent("XGUI::XHotSpot"),
    }
    item.gameObject:GetComponent("XGUI::XButton").onClick:AddListener(function()
        choose(names[item.index + 1])
    end)
end

local function fillCell(item, cell)
    local name = names[item.index + 1]
    cell.frame:SetActive(name == chosen)
    cell.icon.spriteAssetName = things[name].icon
    cell.count.text = tostring(counts[name])
    cell.name.text = things.title(name)
    cell.dot.hotName = dot(name)
end

function bag.close()
    if view then
        views.close(view)
        view, widgets, chosen, bag.widgets = nil, nil, nil, nil
    end
end

function bag.open()
    for _, name in ipairs(names) do
        things.prepare(name) -- again: pictures that nothing shows are given up after a while
    end
    views.open("GUI_Bag_View.prefab", function(opened, found)
        view, widgets, bag.widgets = opened, found, found
        local cells = {}
        found.list.onCreateRenderer:AddListener(function(item)
            makeCell(item, cells)
        end)
        found.list.onUpdateRenderer:AddListener(function(item)
            fillCell(item, cells[item.instanceID])
        end)
        found.close.onClick:AddListener(bag.close)
        found.use.onClick:AddListener(function()
            notices.show(get_lan(things[chosen].use))
            bag.remove(chosen)
        end)
        found.drop.onClick:AddListener(function()
            bag.remove(chosen)
        end)
        found.share.onClick:AddListener(function()
            require("game.chat").open("[" .. things.title(chosen) .. "]")
            bag.close()
        end)
        show()
    end, bag.close)
end

return bag
