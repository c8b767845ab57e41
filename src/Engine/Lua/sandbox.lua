-- The sandbox: the names that all scripts can use, and their limits. The host runs this file first and passes its own functions; scripts see
-- none of these locals. Functions that can run long inside the interpreter's C code are limited here, because no time limit reaches them.
local host = ...

local error, getmetatable, next, pairs, pcall, rawget, rawlen, rawset, select, setmetatable, tostring, type, xpcall =
  error, getmetatable, next, pairs, pcall, rawget, rawlen, rawset, select, setmetatable, tostring, type, xpcall
local getinfo, sethook, traceback = debug.getinfo, debug.sethook, debug.traceback
local FAILED, look, isLate = host.FAILED, host.look, host.isLate

local TOO_LONG = "the script ran too long"
local MOST_ITEMS = 1 << 22
local MOST_TEXT = 1 << 26
local MOST_CAPTURES = 32

-- Host functions never raise errors themselves, which would jump over frames of the runtime. They return FAILED and a message.
local function check(first, ...)
  if first == FAILED then error((...), 2) end
  return first, ...
end

local function wrap(f)
  return function(...) return check(f(...)) end
end

-- For functions of this file that scripts call: the script's line is to blame, not theirs.
local function checkInner(first, ...)
  if first == FAILED then error((...), 3) end
  return first, ...
end

local function wrapInner(f)
  return function(...) return checkInner(f(...)) end
end

-- Tables that all scripts share ---------------------------------------------------------------------------------------------------------

local frozen = setmetatable({}, { __mode = "k" })

-- A read-only view of a table. With a constructor it can be called.
local function freeze(members, name, new)
  local front = setmetatable({}, {
    __index = members,
    __newindex = function(_, key) error((name or "this table") .. "." .. tostring(key) .. " cannot be replaced", 2) end,
    __pairs = function() return function(_, key) return next(members, key) end end,
    __call = new and function(_, ...) return new(...) end,
    __metatable = false,
  })
  frozen[front] = true
  return front
end

-- Time ----------------------------------------------------------------------------------------------------------------------------------

local function watch()
  if look() then error(TOO_LONG, 0) end
end

local function enter(count)
  if count > 1000 and look() then error(TOO_LONG, 0) end
end

-- For error handlers. With little stack left, the hook itself fails: the handler then runs inside the hook, where no limit holds.
local function isInHook()
  for level = 2, 5 do
    local caller = getinfo(level, "n")
    if caller and caller.namewhat == "hook" then return true end
  end
  return false
end

local INSTRUCTIONS = host.INSTRUCTIONS
sethook(watch, "", INSTRUCTIONS)

local close, create, resume, running, status, switch =
  coroutine.close, coroutine.create, coroutine.resume, coroutine.running, coroutine.status, host.switch

local function createWatched(f)
  local thread = create(f)
  sethook(thread, watch, "", INSTRUCTIONS)
  return thread
end

-- Coroutines that have failed. If that was inside the hook, their hooks stay off for good.
local failed = setmetatable({}, { __mode = "k" })

local function back(from, to, isFine, ...)
  switch(to)
  if not isFine then failed[from] = true end
  return isFine, ...
end

local function resumeWatched(thread, ...)
  if type(thread) ~= "thread" then return resume(thread, ...) end
  local me = running()
  switch(thread)
  return back(thread, me, resume(thread, ...))
end

local function passOn(isFine, ...)
  if isFine then return ... end
  error((...), 0)
end

local thread = {
  create = createWatched,
  resume = resumeWatched,
  wrap = function(f)
    local made = createWatched(f)
    return function(...) return passOn(resumeWatched(made, ...)) end
  end,
  -- The to-be-closed variables of a failed coroutine would run without any limit.
  close = function(thread)
    if failed[thread] then return false, "the coroutine has failed" end
    if type(thread) ~= "thread" or status(thread) ~= "suspended" then return close(thread) end
    local me = running()
    switch(thread)
    return back(thread, me, close(thread))
  end,
  isyieldable = coroutine.isyieldable, running = running, status = status, yield = coroutine.yield,
}

-- Tables --------------------------------------------------------------------------------------------------------------------------------

local concat, insert, move, remove, sort, unpack = table.concat, table.insert, table.move, table.remove, table.sort, table.unpack
local metaOf = debug.getmetatable

-- Metatables make each access more expensive, and may return another length each time.
local function enterItems(t, count)
  if type(t) ~= "table" or type(count) ~= "number" or count < 1000 then return end
  if count > MOST_ITEMS then error("too many items", 3) end
  if metaOf(t) then error("too many items for a table with a metatable", 3) end
  enter(count)
end

local function lengthOf(t)
  if type(t) ~= "table" then return 0 end
  local meta = metaOf(t)
  if meta and rawget(meta, "__len") ~= nil then error("a table with a length of its own cannot be used here", 3) end
  return rawlen(t)
end

local tables = {
  concat = function(t, separator, from, to)
    enterItems(t, (to or lengthOf(t)) + 0.0 - (from or 1))
    return concat(t, separator, from, to)
  end,
  insert = function(t, ...) enterItems(t, lengthOf(t)) return insert(t, ...) end,
  remove = function(t, ...) enterItems(t, lengthOf(t)) return remove(t, ...) end,
  move = function(t, from, to, at, into)
    enterItems(t, to + 0.0 - from)
    enterItems(into, to + 0.0 - from)
    return move(t, from, to, at, into)
  end,
  -- Always compares by a Lua function, so that the time limit holds between any two comparisons.
  sort = function(t, isBefore)
    enterItems(t, lengthOf(t))
    return sort(t, isBefore and function(a, b) return isBefore(a, b) end or function(a, b) return a < b end)
  end,
  unpack = function(t, from, to)
    enterItems(t, (to or lengthOf(t)) + 0.0 - (from or 1))
    return unpack(t, from, to)
  end,
  pack = table.pack,
}

-- Texts ---------------------------------------------------------------------------------------------------------------------------------

local format, rep = string.format, string.rep
local find, match, step, substitute = wrap(host.find), wrap(host.match), wrapInner(host.step), wrap(host.substitute)

local function enterText(f)
  return function(text, ...)
    if type(text) == "string" then enter(#text) end
    return f(text, ...)
  end
end

local function matches(text, pattern, from)
  text, pattern = tostring(text), tostring(pattern)
  local at, last = from or 1, 0
  if at < 0 then at = #text + at + 1 end
  if at < 1 then at = 1 end
  local function advance(start, stop, ...)
    if not start then at = #text + 2 return nil end
    at, last = stop + 1, stop + 1
    return ...
  end
  return function() return advance(step(text, pattern, at, last, true, MOST_CAPTURES)) end
end

-- gsub for replacements that are tables or functions.
local function replace(text, pattern, replacement, most)
  local isAnchored = pattern:sub(1, 1) == "^"
  local parts, count, at, last, copied = {}, 0, 1, 0, 1
  local captures = type(replacement) == "table" and 1 or MOST_CAPTURES
  local function value(first, ...)
    if type(replacement) == "table" then return replacement[first] end
    return (replacement(first, ...))
  end
  local function one(start, stop, ...)
    if not start then return false end
    count = count + 1
    local new = value(...)
    if new then
      if type(new) ~= "string" and type(new) ~= "number" then error("invalid replacement value (a " .. type(new) .. ")", 3) end
      parts[#parts + 1] = text:sub(copied, start - 1)
      parts[#parts + 1] = new
      copied = stop + 1
    end
    at, last = stop + 1, stop + 1
    return true
  end
  while count < most and one(step(text, pattern, at, last, false, captures)) and not isAnchored do end
  parts[#parts + 1] = text:sub(copied)
  return concat(parts), count
end

local texts = {
  byte = string.byte, char = string.char, len = string.len, lower = string.lower, pack = string.pack, packsize = string.packsize,
  reverse = string.reverse, sub = string.sub, unpack = string.unpack, upper = string.upper, format = format,
  find = find, match = match, gmatch = matches,
  gsub = function(text, pattern, replacement, most)
    local kind = type(replacement)
    if kind == "table" or kind == "function" then
      return replace(tostring(text), tostring(pattern), replacement, most or math.huge)
    end
    return substitute(text, pattern, replacement, most)
  end,
  rep = function(text, count, separator)
    count = tonumber(count) or count
    if type(count) == "number" and (count > MOST_TEXT or (#tostring(text) + #tostring(separator or "")) * (count + 0.0) > MOST_TEXT) then
      error("the text would be too long", 2)
    end
    return rep(text, count, separator)
  end,
}

local textMeta = getmetatable("")
textMeta.__index = texts
textMeta.__metatable = false

-- Loading -------------------------------------------------------------------------------------------------------------------------------

local compile, findModule = wrapInner(host.compile), wrapInner(host.findModule)
local loaded, LOADING = {}, {}

local function require(name)
  if type(name) ~= "string" then error("the name of a module is a text", 2) end
  local module = loaded[name]
  if module == LOADING then error("module '" .. name .. "' requires itself", 2) end
  if module ~= nil then return module end

  local chunk = findModule(name)
  loaded[name] = LOADING
  local isFine, result = pcall(chunk, name)
  if not isFine then
    loaded[name] = nil
    error(result, 0)
  end
  if result == nil then result = true end
  loaded[name] = result
  return result
end

local common = {
  assert = assert, error = error, getmetatable = getmetatable, ipairs = ipairs, next = next, pairs = pairs, pcall = pcall, rawequal = rawequal,
  rawget = rawget, rawlen = rawlen, select = select, tonumber = tonumber, tostring = tostring, type = type, _VERSION = _VERSION,

  -- The interpreter collects garbage by itself; a script that forced it would slow down all others.
  collectgarbage = function(what) return what == "count" and collectgarbage("count") or 0 end,

  print = function(...)
    local parts = {}
    for i = 1, select("#", ...) do parts[i] = tostring((select(i, ...))) end
    host.print(concat(parts, "\t"))
  end,

  rawset = function(t, key, value)
    if frozen[t] then error("this table cannot be changed", 2) end
    return rawset(t, key, value)
  end,

  require = require,

  -- No time limit applies to finalizers.
  setmetatable = function(t, meta)
    if type(meta) == "table" and rawget(meta, "__gc") ~= nil then error("__gc is not available", 2) end
    return setmetatable(t, meta)
  end,

  xpcall = function(f, handler, ...)
    return xpcall(f, function(problem)
      if isLate() or isInHook() then return problem end
      return handler(problem)
    end, ...)
  end,

  coroutine = freeze(thread, "coroutine"),
  debug = freeze({ traceback = traceback }, "debug"),
  math = freeze(math, "math"),
  os = freeze({
    time = os.time, clock = os.clock, difftime = os.difftime,
    date = function(layout, time)
      if type(layout) == "string" and #layout > 1000 then error("the format is too long", 2) end
      return os.date(layout, time)
    end,
  }, "os"),
  string = freeze(texts, "string"),
  table = freeze(tables, "table"),
  utf8 = freeze({
    char = utf8.char, charpattern = utf8.charpattern, codepoint = enterText(utf8.codepoint), codes = utf8.codes,
    len = enterText(utf8.len), offset = enterText(utf8.offset),
  }, "utf8"),
}
common._G = common

local commonFront = { __index = common, __metatable = false }

local function newGlobals()
  local globals = {}
  globals._G = globals
  globals.load = function(chunk, name, _, environment)
    if type(chunk) == "function" then
      local parts = {}
      for part in chunk do
        if part == "" then break end
        parts[#parts + 1] = part
      end
      chunk = concat(parts)
    end
    local f, problem = compile(chunk, name or "load", environment or globals)
    if not f then return nil, problem end
    return f
  end
  return setmetatable(globals, commonFront)
end

-- Creates an instance of a class, which inherits its methods.
local function newInstance(class)
  if rawget(class, "__gc") ~= nil then error("__gc is not available", 0) end
  if rawget(class, "__index") == nil then rawset(class, "__index", class) end
  return setmetatable({}, class)
end

-- Objects of the game -------------------------------------------------------------------------------------------------------------------

local bind = wrapInner(host.bind)

-- Properties that can be read after an object has ended.
local WHEN_GONE = { IsAlive = false, IsDestroyed = true, IsGone = true }

-- The metatable for the instances of one class. The host compiles a member when it is first used.
local function newObjects(id, name)
  local methods, getters, setters, operators = {}, {}, {}, {}

  local function operator(member)
    return function(a, b)
      local calculate = operators[member]
      if not calculate then
        calculate = wrap((bind(id, member, true, false)))
        operators[member] = calculate
      end
      return calculate(a, b)
    end
  end

  return {
    __add = operator("op_Addition"),
    __sub = operator("op_Subtraction"),
    __index = function(object, key)
      local method = methods[key]
      if method then return method end
      local get = getters[key]
      if not get then
        local isMethod
        get, isMethod = bind(id, key, false, false)
        if isMethod then
          methods[key] = wrap(get)
          return methods[key]
        end
        getters[key] = get
      end
      local value, problem = get(object)
      if value ~= FAILED then return value end
      if WHEN_GONE[key] ~= nil then return WHEN_GONE[key] end
      error(problem, 2)
    end,
    __newindex = function(object, key, value)
      local set = setters[key]
      if not set then
        set = bind(id, key, false, true)
        setters[key] = set
      end
      return check(set(object, value))
    end,
    __call = function(object, ...) return object.Invoke(object, ...) end,   -- a callback of the game's
    __gc = host.release,
    __tostring = function(object) return check(host.describe(object)) end,
    __name = name,
    __metatable = false,
  }
end

-- The global for a class or enum.
local function newClass(id, name)
  local methods, getters, setters = {}, {}, {}
  local create
  local class = setmetatable({}, {
    __index = function(_, key)
      local method = methods[key]
      if method ~= nil then return method end
      local get = getters[key]
      if not get then
        local kind
        get, kind = bind(id, key, true, false)
        if kind then
          methods[key] = kind == true and wrap(get) or get
          return methods[key]
        end
        getters[key] = get
      end
      return check(get())
    end,
    __newindex = function(_, key, value)
      local set = setters[key]
      if not set then
        set = bind(id, key, true, true)
        setters[key] = set
      end
      return check(set(value))
    end,
    __call = function(_, ...)
      create = create or bind(id, "new", true, false)
      return check(create(...))
    end,
    __tostring = function() return name end,
    __name = name,
    __metatable = false,
  })
  frozen[class] = true
  return class
end

local function describeError(problem)
  if type(problem) ~= "string" then
    local isFine, text = pcall(tostring, problem)
    problem = isFine and text or "an error without a text"
  end
  return traceback(problem, 2)
end

return describeError, common, newGlobals, newObjects, newClass, newInstance, freeze
