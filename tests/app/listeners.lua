-- Listeners that end at random what is calling them. Packed into the demo as game/listeners.lua and required at the
-- start of its main.lua, they go along on a tour, and the game has to go on whatever they do. `LISTENERS = 7` in the line
-- before chooses what that is.

local Object, util = native.Object, native.util
local state, acts = (LISTENERS or 1) * 7919 + 1, 0
local function below(count)
    state = state * 48271 % 2147483647
    return state // 7 % count + 1
end
local function any(list)
    return #list > 0 and list[below(#list)] or nil
end

local fighters, entities = {}, {}
--- Whatever it is, and what belongs to it.
local ends = {
    function(it) Object.DestroyNow(it.sceneObject or it.gameObject or it.transform.sceneObject) end,
    function(it) Object.DestroyNow(it.transform.parent.sceneObject) end,
    function(it) Object.DestroyNow(it) end,
    function() any(fighters):CSClean() end,
    function() any(fighters).avatarAgent:Reset() end,
    function() any(fighters):SwitchAvatar(below(3)) end,
    function() any(fighters):LuaReset() end,
    function() any(fighters).avatarAgent:GetCurAvatar():Clear() end,
    function() native.RirUdero.GMEntityManager.DeleteEntity(any(entities).entityId) end,
    function() any(entities).mainAvatar:Clear() end,
    function(it, id) native.RirUdero.GMEntityManager.DeleteEntity(id) end,
    function(it, id) native.RirUdero.PEffectManager.DeleteEffect(id) end,
    function() collectgarbage() end,
}
local spent = {} -- by callback: those that come in each frame leave some to the others
local function listener(name, rarity, it)
    return function(id)
        local before = spent[name] or 0
        if below(rarity * (1 + before * before * 20)) == 1 then
            acts, spent[name] = acts + 1, before + 1
            local act = below(#ends)
            print(("Listener %d: act %d in %s"):format(acts, act, name))
            pcall(ends[act], it, id)
        end
    end
end

local classes = {}
local function learn(class, name, callbacks)
    for member in pairs(callbacks) do
        local isStatic, now = pcall(function() return class[member] end)
        if isStatic and (now == nil or type(now) == "function") and
            pcall(function() class[member] = util.combine(now, listener(name .. "." .. member, 30)) end) then
            callbacks[member] = nil
        end
    end
    if next(callbacks) then
        classes[#classes + 1] = {class = class, name = name, callbacks = callbacks}
    end
end
--- Finds the callbacks of all classes, as {name = isEvent}, and listens to those that belong to no object.
local function learnAll(space, path, depth)
    for name, class in pairs(space) do
        if type(name) == "string" and type(class) == "table" and depth < 4 then
            local callbacks = {}
            for member, kind in pairs(class) do
                if type(kind) == "string" and kind:find("^fun%(") and not kind:find(" only ") then
                    callbacks[member] = false
                elseif type(kind) == "string" and kind:find("EventBase") then
                    callbacks[member] = true
                end
            end
            learn(class, path .. name, callbacks)
            learnAll(class, path .. name .. ".", depth + 1)
        end
    end
end

--- Those that the game makes from now on are known.
local function watch(space, name, list, make)
    local class = space[name]
    rawset(space, name, setmetatable({}, {
        __index = function(_, key)
            if key ~= make then return class[key] end
            return function(...)
                local it = class[key](...)
                list[#list + 1] = it
                return it
            end
        end,
        __newindex = function(_, key, value) class[key] = value end,
        __call = function(_, ...)
            local it = class(...)
            list[#list + 1] = it
            return it
        end,
    }))
end

local function listenTo(it, class)
    for member, isEvent in pairs(class.callbacks) do
        local heard = listener(class.name .. "." .. member, 10, it)
        pcall(function()
            if isEvent then it[member]:AddListener(heard) else it[member] = util.combine(it[member], heard) end
        end)
    end
end

--- Walks a list of the program's.
local function each(list)
    return function(_, index)
        if list and index < list.Count then return index + 1, list[index] end
    end, nil, 0
end

local known = setmetatable({}, {__mode = "k"})
local function look()
    for _, fighter in ipairs(fighters) do
        for _, agent in ipairs({"moveAgent", "avatarAgent", "motionAgent"}) do
            local isThere, it = pcall(function() return fighter[agent] end)
            if isThere and it and not known[it] then
                known[it] = true
                for _, class in ipairs(classes) do
                    if class.name:find("Et[A-Z]%a+Agent$") then listenTo(it, class) end
                end
            end
        end
    end
    for _ = 1, 20 do
        local class = any(classes)
        for index = 0, native.Scenes.Count() - 1 do
            for _, root in each(native.Scenes.At(index).rootObjects) do
                local isFound, all = pcall(root.GetComponentsInChildren, root, class.class, true)
                for _, it in each(isFound and all) do
                    if not known[it] then
                        known[it] = true
                        listenTo(it, class)
                    end
                end
            end
        end
    end
end

watch(native.VIrad.Scene, "GameEntity", fighters)
watch(native.RirUdero, "GMEntityManager", entities, "CreateEntity")

native.TimerManager.AddCoroutine(util.routine(function()
    coroutine.yield()
    learnAll(native, "", 1)
    print(("Listeners know %d classes"):format(#classes))
    while true do
        look()
        for _ = 1, 12 do
            coroutine.yield()
        end
    end
end))
