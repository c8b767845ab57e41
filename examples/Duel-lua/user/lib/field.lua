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

-- The ground above or below a place.
function M.ground(place)
  local isHit, hit = PhysicsAPI.Raycast(place + Vector3(0, 1000, 0), Vector3(0, -1, 0), 2000, PhysicsAPI.EnvironmentMasks)
  return isHit and hit.Point or place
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
