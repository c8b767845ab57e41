-- Vectors and rotations are plain tables with named numbers, so that scripts calculate without calling the game.
local common, freeze = ...
local sqrt, sin, cos, rad, setmetatable, type = math.sqrt, math.sin, math.cos, math.rad, setmetatable, type

local Vector2, Vector3, Quaternion, Color = {}, {}, {}, {}
Vector2.__index, Vector3.__index, Quaternion.__index, Color.__index = Vector2, Vector3, Quaternion, Color

local function vector2(x, y) return setmetatable({ x = x or 0.0, y = y or 0.0 }, Vector2) end
local function vector3(x, y, z) return setmetatable({ x = x or 0.0, y = y or 0.0, z = z or 0.0 }, Vector3) end
local function quaternion(x, y, z, w) return setmetatable({ x = x or 0.0, y = y or 0.0, z = z or 0.0, w = w or 1.0 }, Quaternion) end
local function color(r, g, b, a) return setmetatable({ r = r or 0.0, g = g or 0.0, b = b or 0.0, a = a or 1.0 }, Color) end

function Vector2.__add(a, b) return vector2(a.x + b.x, a.y + b.y) end
function Vector2.__sub(a, b) return vector2(a.x - b.x, a.y - b.y) end
function Vector2.__unm(a) return vector2(-a.x, -a.y) end
function Vector2.__eq(a, b) return a.x == b.x and a.y == b.y end
function Vector2.__mul(a, b)
  if type(a) == "number" then return vector2(a * b.x, a * b.y) end
  return vector2(a.x * b, a.y * b)
end
function Vector2.__div(a, b) return vector2(a.x / b, a.y / b) end
function Vector2.__tostring(a) return "(" .. a.x .. ", " .. a.y .. ")" end
function Vector2:Length() return sqrt(self.x * self.x + self.y * self.y) end

function Vector3.__add(a, b) return vector3(a.x + b.x, a.y + b.y, a.z + b.z) end
function Vector3.__sub(a, b) return vector3(a.x - b.x, a.y - b.y, a.z - b.z) end
function Vector3.__unm(a) return vector3(-a.x, -a.y, -a.z) end
function Vector3.__eq(a, b) return a.x == b.x and a.y == b.y and a.z == b.z end
function Vector3.__mul(a, b)
  if type(a) == "number" then return vector3(a * b.x, a * b.y, a * b.z) end
  return vector3(a.x * b, a.y * b, a.z * b)
end
function Vector3.__div(a, b) return vector3(a.x / b, a.y / b, a.z / b) end
function Vector3.__tostring(a) return "(" .. a.x .. ", " .. a.y .. ", " .. a.z .. ")" end
function Vector3:Length() return sqrt(self.x * self.x + self.y * self.y + self.z * self.z) end
function Vector3:Normalized()
  local length = self:Length()
  return length > 1e-6 and self / length or vector3()
end
function Vector3.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z end
function Vector3.Cross(a, b) return vector3(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x) end
function Vector3.Distance(a, b) return (a - b):Length() end
function Vector3.Lerp(a, b, share) return a + (b - a) * share end

function Quaternion.__mul(a, b)
  if b.w == nil then
    -- Rotates a vector.
    local axis = vector3(a.x, a.y, a.z)
    local t = axis:Cross(b) * 2
    return vector3(b.x, b.y, b.z) + t * a.w + axis:Cross(t)
  end
  return quaternion(
    a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
    a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
    a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w,
    a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
end
function Quaternion.__eq(a, b) return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w end
function Quaternion.__tostring(a) return "(" .. a.x .. ", " .. a.y .. ", " .. a.z .. ", " .. a.w .. ")" end
function Quaternion:Inverse() return quaternion(-self.x, -self.y, -self.z, self.w) end

-- Rotation by degrees around an axis of length 1.
function Quaternion.AngleAxis(angle, axis)
  local half = rad(angle) / 2
  local s = sin(half)
  return quaternion(axis.x * s, axis.y * s, axis.z * s, cos(half))
end

local RIGHT, UP, FORWARD = vector3(1, 0, 0), vector3(0, 1, 0), vector3(0, 0, 1)

-- Rotation by degrees: first around z, then x, then y, as everywhere in the game.
function Quaternion.Euler(x, y, z)
  return Quaternion.AngleAxis(y, UP) * Quaternion.AngleAxis(x, RIGHT) * Quaternion.AngleAxis(z, FORWARD)
end

for name, class in pairs({ Vector2 = { Vector2, vector2 }, Vector3 = { Vector3, vector3 }, Quaternion = { Quaternion, quaternion }, Color = { Color, color } }) do
  class[1].__metatable = false
  common[name] = freeze(class[1], name, class[2])
end

return Vector2, Vector3, Quaternion, Color
