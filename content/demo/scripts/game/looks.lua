-- How players look: a body, hair, and the dyes of both, a digit each. "1111" is who has not chosen yet.
local cache = native.LocalCacheUtility

local looks = {}

-- What there is to choose from. Dyes are 0xAARRGGBB: robe, sash and lining.
looks.choices = {
    { "z_zs", "n_ce", "n_blxr", "z_qs_wlsz" },
    { "z_zs", "n_ce", "z_qs_yysz", "n_bh" },
    {
        { 0xFF2C5A70, 0xFFB08A3E, 0xFFD8D2C0 }, { 0xFF9C2B2B, 0xFFE0B040, 0xFF2A2030 },
        { 0xFF3F6B3A, 0xFFD9C27A, 0xFFF0EAD8 }, { 0xFFE6DFCF, 0xFF5A7FA8, 0xFF8C6FB0 },
        { 0xFF4B3A78, 0xFFC9A2E0, 0xFFF0D8F0 },
    },
    { 0xFF1C1A1E, 0xFF6B4226, 0xFFC9A060, 0xFFD8D8DC, 0xFF8C2F2F },
}

--- What each digit stands for, or the first choice.
function looks.read(word)
    local chosen = {}
    for i, choice in ipairs(looks.choices) do
        chosen[i] = choice[tonumber(word:sub(i, i))] or choice[1]
    end
    return table.unpack(chosen)
end

--- What this player wore the last time, as a list of digits.
function looks.remembered(account)
    local word, chosen = cache.GetString("looks/" .. account) or "", {}
    for i, choice in ipairs(looks.choices) do
        local digit = tonumber(word:sub(i, i))
        chosen[i] = choice[digit] and digit or 1
    end
    return chosen
end

function looks.remember(account, word)
    cache.SaveString("looks/" .. account, word)
end

return looks
