-- What can be gathered: what it is called, what there is to tell about it, and what its use brings; by the texts' ids.
local things = {
    mushroom = { title = 80, about = 81, use = 82, icon = "thing_mushroom.png" },
    flower = { title = 83, about = 84, use = 85, icon = "thing_flower.png" },
    crystal = { title = 86, about = 87, use = 88, icon = "thing_crystal.png" },
    antler = { title = 190, about = 191, use = 192, icon = "thing_antler.png" },
    coin = { title = 193, about = 194, use = 195, icon = "thing_coin.png" },
    pearl = { title = 91, about = 92, use = 93, icon = "thing_pearl.png" },
}

--- A thing that is not listed shows by the name that the server gave it.
local function unknown(_, name)
    return { title = name, about = 89, use = 90, icon = "thing.png" }
end

function things.title(name)
    return get_lan(things[name].title)
end

--- The name of the thing with that title, if there is one.
function things.find(title)
    for name, thing in pairs(things) do
        if type(thing) == "table" and get_lan(thing.title) == title then
            return name
        end
    end
end

--- Loads the thing's picture, so that it is there as soon as the thing shows.
function things.prepare(name)
    native.AssetManagement.AssetUtility.PreLoadAsset(things[name].icon, native.Sprite)
end

--- Shows a thing on a card: widgets called icon, name and about.
function things.show(card, name)
    card.icon.spriteAssetName = things[name].icon
    card.name.text = things.title(name)
    card.about.text = get_lan(things[name].about)
end

return setmetatable(things, { __index = unknown })
