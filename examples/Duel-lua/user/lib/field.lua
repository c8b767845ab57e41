-- A library runs when another script requires it: require "user.lib.field".
local M = Lib()

-- Shows the edge of a round field, and a marker in its middle. The marker comes from a pool and goes back there when the mode ends.
function M.mark(middle, radius)
  local corners = {}
  for i = 1, 48 do
    local angle = i * math.pi / 24
    corners[i] = Vector3(middle.x + radius * math.cos(angle), middle.y - 10, middle.z + radius * math.sin(angle))
  end
  local ring = MeshAPI.GetMesh(MeshAPI.CreateMesh(corners, 16))
  MaterialAPI.GetMaterial("tarnhold.material.zone", function(material) MaterialAPI.SetMaterial(ring, material) end)
  AssetAPI.LoadAsset("tarnhold.props", "marker.node.json", function(marker) marker.go.Transform.Position = middle end)
end

-- The ground above or below a place, if no roof, bridge or water lies over it.
local function bare(place)
  local function look(mask) return PhysicsAPI.Raycast(place + Vector3(0, 1000, 0), Vector3(0, -1, 0), 2000, mask) end
  local isGround, ground = look(PhysicsAPI.GroundMasks)
  local _, first = look(PhysicsAPI.EnvironmentMasks)
  return isGround and ground.Distance - first.Distance < 0.1 and ground.Point
end

-- The nearest ground on which a tank has room, up to 60 metres away. Without any, the place itself.
function M.ground(place)
  for i = 0, 400 do
    local angle, away = i * 2.4, 3 * math.sqrt(i)
    local spot = place + Vector3(away * math.cos(angle), 0, away * math.sin(angle))
    local ground = bare(spot)
    for x = -4, 4, 8 do
      for z = -4, 4, 8 do ground = ground and bare(spot + Vector3(x, 0, z)) and ground end
    end
    if ground then return ground end
  end
  return place
end

-- Where two tanks can start that are to meet in the middle: on the ground, on both sides of it.
function M.starts(middle, distance)
  local starts = {}
  for i, side in ipairs({ -1, 1 }) do
    starts[i] = { position = M.ground(middle + Vector3(0, 0, side * distance)), rotation = Quaternion.Euler(0, side > 0 and 180 or 0, 0) }
  end
  return starts
end

return M
