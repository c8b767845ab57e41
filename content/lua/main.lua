-- Runs before all other scripts and gives them the markers that they begin with. What a marker returns is the script's table:
-- it gets methods, and the script ends with "return M".

local function script(kind)
  return function() return { kind = kind } end
end

-- One for each vehicle, gun or node that it is put on; each inherits from the table.
local function behavior(kind)
  return function()
    local M = { kind = kind }
    M.__index = M
    return M
  end
end

GameMode = script("GameMode")   -- a mode to choose from
Common = script("Common")       -- runs all the time, except in online battles
Lib = script("Lib")             -- for other scripts, which "require" it
Behavior = behavior("Behavior") -- on something in the scene
Vehicle = behavior("Vehicle")   -- drives what it is put on
