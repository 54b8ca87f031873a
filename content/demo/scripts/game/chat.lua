-- What the players say to each other. On its way a line is plain text, in which "[微笑]" stands for a picture,
-- "[蘑菇]" for a thing and "[voice 17 3]" for a voice message of three seconds. Players can write anything, so all
-- that has a meaning for the text's widget is taken out of it, and only words that we know become more than words.
local LocalPrefs, XHotSpot, Rect = native.LocalPrefs, native.XGUI.XHotSpot, native.Rect
local Input, Key = native.Input, native.Key
local AssetUtility = native.AssetManagement.AssetUtility
local bag = require("game.bag")
local connection = require("game.connection")
local looks = require("game.looks")
local notices = require("game.notices")
local routines = require("game.routines")
local things = require("game.things")
local views = require("game.views")
local world = require("game.world")

local chat = {}

local KEPT = 100 -- lines that are still there when the chat opens again
local WIDEST = 340 -- of a line, in units of the screen
local PICTURES = 182 -- how much of the list's height the pictures take

local lines, view, widgets = {}, nil, nil
local heard = "" -- the latest line, as the server tells it
local hasHeads = false -- the pictures of all who can speak, which are there as soon as a line shows
local emoji = {} -- where each picture is on the sheet, by its name
local voice = native.EngineVoiceManager.instance
local isRecording = false

--- Turns a line into what the text's widget reads: "&微笑#1&" is a picture of sheet 1, "&words#id#colour&" a link.
local function format(text)
    text = text:gsub("&", "＆"):gsub("<", "＜")
    text = text:gsub("%[voice ([%w_-]+) (%d+)%]", function(id, seconds)
        return ("&♪ %s#voice:%s:%s#9fe0ff&"):format(get_lan(77):format(seconds), id, seconds)
    end)
    text = text:gsub("%[([^%[%]#]+)%]", function(word)
        local thing = things.find(word)
        if emoji[word] then
            return "&" .. word .. "#1&"
        elseif thing then
            return ("&%s#thing:%s#ffd060&"):format(word, thing)
        end
    end)
    return (text:gsub(" ", " \u{200B}")) -- the widget breaks no line at a blank
end

-- The list of lines.

local function isAtEnd()
    local scroll = widgets.lines.scrollRect
    return scroll.content.anchoredPosition.y > scroll.content.rect.height - scroll.transform.rect.height - 30
end

--- Whoever reads older lines is not disturbed by new ones. The player's own stand right, also those of an earlier visit.
local function insert(index)
    local isOwn = lines[index].name == world.name()
    local follows = isOwn or index == 1 or isAtEnd()
    widgets.lines:CalculatePos(follows, index)
    widgets.lines:InsertItem(isOwn and 1 or 0, index)
    widgets.latest.sceneObject:SetActive(not follows)
end

--- A link was tapped.
local function follow(link)
    local kind, id, seconds = link:match("^(%w+):([%w_-]+):?(%d*)$")
    if kind == "thing" then
        widgets.card:SetActive(true)
        things.show(widgets, id)
    elseif kind == "voice" then
        chat.isPlaying = true
        voice:SetPlayComplete(function()
            chat.isPlaying = false
            print_info("A voice message was heard")
        end)
        voice:DownVoice(id, tonumber(seconds))
    end
end

--- Finds a line's widgets once; the list uses them again and again.
local function makeLine(node, nodes)
    local root = node.transform
    local text = node.hreftext
    text.OnHrefClick:AddListener(follow)
    nodes[node.instanceID] = {
        node = node,
        text = text,
        size = text.sceneObject:GetComponent("LayoutElement"),
        head = root:Find("Head"):GetComponent("XGUI::XImage"),
        name = root:Find("Name"):GetComponent("XGUI::XTextMesh"),
    }
end

local function fillLine(parts)
    local line, text = lines[parts.node.index], parts.text
    text.text = format(line.text)
    text.horizontalOverflow = native.Text.HorizontalOverflow.Overflow
    parts.size.preferredWidth = math.min(text.preferredWidth, WIDEST)
    text.horizontalOverflow = native.Text.HorizontalOverflow.Wrap
    parts.head.spriteAssetName = line.head
    parts.name.text = line.name
end

-- What the player says.

local function say(text)
    if text:find("%S") then
        connection.call("IChat", "say", text, function(problem)
            if problem == "slow" then
                notices.show(get_lan(78))
            end
        end)
    end
end

--- Sends what is written. The next line may follow at once.
local function send()
    say(widgets.field.text)
    widgets.field.text = ""
    widgets.field:ActivateInputField()
end

--- Adds a picture or a thing to what is written.
local function add(word)
    widgets.field.text = widgets.field.text .. "[" .. (emoji[word] and word or things.title(word)) .. "]"
    widgets.field:ActivateInputField()
end

--- Shows the pictures to choose from, or takes them away. The list goes on above them.
local function pick(isOpen)
    local picker, follows = widgets.picker.sceneObject, isAtEnd()
    if isOpen ~= picker.activeSelf then
        local lift = native.Vector2(0, isOpen and PICTURES or -PICTURES)
        local list, latest = widgets.lines.transform, widgets.latest.transform
        list.offsetMin, latest.anchoredPosition = list.offsetMin + lift, latest.anchoredPosition + lift
        -- As high as its lines, but never lower than the list, whose height has just changed.
        local height = math.max(widgets.lines:GetItemPositionByIndex(#lines + 2).y, list.rect.height)
        widgets.lines.scrollRect.content:SetSizeWithCurrentAnchors(1, height)
        picker:SetActive(isOpen)
        views.settle(picker)
        if follows then
            widgets.lines.scrollRect:ScrollToBottom(0)
        end
    end
end

--- Pictures first, then what is in the bag.
local function fillPicker()
    local words = {}
    for name in pairs(emoji) do
        words[#words + 1] = name
    end
    table.sort(words)
    for _, name in ipairs(bag.names()) do
        if rawget(things, name) then
            things.prepare(name)
            words[#words + 1] = name
        end
    end
    local picker = widgets.picker
    picker.onCreateRenderer:AddListener(function(item)
        item.gameObject:GetComponent("XGUI::XButton").onClick:AddListener(function()
            add(words[item.index + 1])
        end)
    end)
    picker.onUpdateRenderer:AddListener(function(item)
        local word = words[item.index + 1]
        local picture, thing = item.transform:Find("Emoji"), item.transform:Find("Thing")
        picture.sceneObject:SetActive(emoji[word] ~= nil)
        thing.sceneObject:SetActive(emoji[word] == nil)
        if emoji[word] then
            picture:GetComponent("RawImage").uvRect = emoji[word]
        else
            thing:GetComponent("XGUI::XImage").spriteAssetName = things[word].icon
        end
    end)
    picker.dataCount = #words
end

--- The microphone is red as long as a voice message is recorded.
local function setRecording(isOn)
    isRecording = isOn
    local icon = widgets.voice.transform:Find("Icon"):GetComponent("XGUI::XImage")
    icon.color = isOn and native.Color(1, 0.35, 0.3, 1) or native.Color(1, 1, 1, 1)
end

--- The first tap begins a voice message, the second one sends it.
local function record()
    if not isRecording then
        setRecording(voice:RequestPermissions() == 0)
        if isRecording then
            voice:StartRecord()
            notices.show(get_lan(69))
        end
        return
    end
    setRecording(false)
    voice:SetHold(function(item)
        say(("[voice %s %d]"):format(item.fid, math.max(math.floor(item.second + 0.5), 1)))
    end)
    voice:SetErrHold(function(code)
        print_info("No voice message: " .. code)
        chat.isMute = true -- there is no microphone, for one thing
        notices.show(get_lan(76))
    end)
    voice:StopRecord(true)
end

-- From the server.

--- The oldest lines go.
local function forget()
    lines = table.move(lines, math.max(#lines - KEPT, 0) + 1, #lines, 1, {})
end

local function hear(text)
    heard = text
    local figure, name, line = text:match("^%d+ (%S+) ([^;]*);(.*)$")
    local head = "head_" .. looks.read(figure) .. ".png"
    lines[#lines + 1] = { name = name, text = line, head = head }
    if view then
        insert(#lines)
    else
        if #lines > 2 * KEPT then -- while nobody looks
            forget()
        end
        XHotSpot.SetHotSpotActive("chat", true)
    end
end

--- Up to which line the account has read.
local function readKey()
    return "chat." .. connection.account
end

--- Listens from now on, whether the chat is open or not, and asks for what was said before.
function chat.start()
    lines, heard = {}, ""
    if not hasHeads then
        hasHeads = true
        for _, body in ipairs(looks.choices[1]) do
            local loader = AssetUtility.LoadAsset("head_" .. body .. ".png", native.Sprite)
            loader.onComplete = function() loader:Instantiate() end -- and is never given back
        end
    end
    XHotSpot.SetHotSpotActive("chat", false)
    connection.on("chat", hear)
    connection.call("IChat", "latest", "", function(said)
        for line in said:gmatch("[^\n]+") do
            hear(line)
        end
        if heard == LocalPrefs.GetString(readKey()) then
            XHotSpot.SetHotSpotActive("chat", false)
        end
    end)
    voice:loginSdk(('{"player_id": "%s", "player_name": "%s", "server_id": "1"}'):format(connection.account,
        connection.account), 8000)
end

function chat.close()
    if isRecording then
        isRecording = false
        voice:StopRecord(false) -- nobody hears what was not sent
    end
    if view then
        views.close(view)
        view, widgets, chat.widgets = nil, nil, nil
        forget()
        LocalPrefs.SetString(readKey(), heard)
    end
end

--- The player has logged out, and hears no message to its end.
function chat.stop()
    chat.close()
    voice:StopVoice()
end

--- Closes what was opened last: the card of a thing, the pictures or the chat.
local function leave()
    if not view or not widgets.card.activeSelf and not widgets.picker.sceneObject.activeSelf then
        return chat.close()
    elseif widgets.card.activeSelf then
        widgets.card:SetActive(false)
    else
        pick(false)
    end
    widgets.field:ActivateInputField() -- the key has ended the line, which may go on
end

--- `text` is added to what stands in the field, if there is any.
function chat.open(text)
    text = type(text) == "string" and text or ""
    if view then
        widgets.field.text = widgets.field.text .. text
        return widgets.field:ActivateInputField()
    end
    views.open("GUI_Chat_View.prefab", function(opened, found)
        view, widgets, chat.widgets = opened, found, found
        for _, group in pairs(found.pictures.m_spriteAsset.ListSpriteGroup) do
            local corners = group.ListSpriteInfor[0].Uv
            emoji[group.Tag] = Rect(corners[3].x, corners[3].y, corners[1].x - corners[3].x, corners[1].y - corners[3].y)
        end
        local nodes = {}
        found.lines.onCreateRenderer:AddListener(function(node)
            makeLine(node, nodes)
        end)
        found.lines.onUpdateRendererLua:AddListener(function(id)
            fillLine(nodes[id])
        end)
        found.latest.sceneObject:SetActive(false)
        for i = 1, #lines do
            insert(i)
        end
        XHotSpot.SetHotSpotActive("chat", false)

        found.field.text = text
        found.field:ActivateInputField() -- from now on letters are for the line, and nobody walks by them
        found.send.onClick:AddListener(send)
        local most = found.field.characterLimit
        routines.start(function()
            while view == opened do
                if (utf8.len(found.field.text) or 0) >= most then
                    notices.show(get_lan(79):format(most)) -- as long as the line is full
                end
                if Input.GetKeyDown(Key.Return) or Input.GetKeyDown(Key.KeypadEnter) then
                    send()
                end
                coroutine.yield()
            end
        end)
        fillPicker()
        found.emoji.onClick:AddListener(function()
            pick(not found.picker.sceneObject.activeSelf)
        end)
        found.voice.onClick:AddListener(record)
        found.latest.onClick:AddListener(function()
            found.lines.scrollRect:ScrollToBottom(0.2)
            found.latest.sceneObject:SetActive(false)
        end)
        found.close.onClick:AddListener(chat.close)
        found.closeCard.onClick:AddListener(function() found.card:SetActive(false) end)
    end, leave)
end

return chat
