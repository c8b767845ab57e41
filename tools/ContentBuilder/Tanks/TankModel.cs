using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Packs a finished vehicle for the game: the tree of its moving parts, with meshes, armour, modules and paint.</summary>
public sealed partial class TankModel
{
    public const string TreeFile = "model.node.json";

    /// <summary>Height of the camera above the roof, in metres. From behind, the player aims past the turret and not at it.</summary>
    private const float ViewAboveRoof = 1.4f;

    /// <summary>From this level of detail on the wheels no longer turn, and are one mesh.</summary>
    private const int FirstRigidLevel = 2;

    /// <summary>LOD thresholds: each level is drawn down to this fraction of the screen's height.</summary>
    private static readonly float[] LevelHeights = [0.22f, 0.06f, 0.02f, 0];

    private readonly Tank _tank;
    private readonly BundleBuilder _bundle = new(TreeFile);
    private readonly ModScripts _scripts;
    private readonly PaintShop _shop;
    private readonly TextureAtlas _atlas;
    private readonly JsonObject _paint;
    private readonly Dictionary<(ChartMesh Shape, int Level), JsonObject?> _wheelMeshes = [];
    private readonly SceneNode _root;

    /// <summary>References to parts of the model beyond those that <see cref="ModelReferences"/> finds by name.</summary>
    private readonly JsonObject _references = [];

    /// <summary>The visible nodes of each level of detail.</summary>
    private readonly List<SceneNode>[] _levels = [.. LevelHeights.Select(static _ => new List<SceneNode>())];

    private TankModel(Tank tank, int textureSize, ModScripts scripts)
    {
        _scripts = scripts;
        _tank = tank;
        _root = new SceneNode(tank.File.Id) { Layer = SceneLayers.VehicleRig };
        _shop = new PaintShop(tank.File.Paint);
        (ChartMesh lower, ChartMesh upper) = tank.ShadeGroups();
        _atlas = TextureAtlas.Bake(textureSize, _shop, lower, upper);
        _paint = new MaterialMaker(_bundle).Add("paint", _atlas.ToPicture, "vehiclelit");
    }

    public static byte[] Pack(Tank tank, int textureSize, ModScripts scripts)
    {
        var model = new TankModel(tank, textureSize, scripts);
        model._bundle.Add(TreeFile, model.Tree().ToJson());
        return model._bundle.ToBytes();
    }

    private SceneNode Tree()
    {
        _root.With("RigidBody", new JsonObject { ["mass"] = _tank.File.Mass });
        SceneNode body = _root.Add("MainBody", layer: SceneLayers.VehicleRig);
        AddSection(body, _tank.Hull, Vector3.Zero);
        AddColliders(body, _tank.Hull.Bodies, Vector3.Zero);

        SceneNode dynamics = _root.Add("VehicleDynamics", layer: SceneLayers.VehicleRig);
        if (_tank.Gear is { } gear)
            AddTracks(dynamics, gear);
        if (_tank.File.Tyres is { } tyres)
            AddTyres(dynamics, tyres);

        SceneNode turret = AddMount(_root, _tank.Main);
        foreach (Mount mount in _tank.Mounts.Skip(1))
            AddMount(mount.Carrier is null ? _root : turret, mount);
        if (_tank.File.Legs is { } legs)
            AddLegs(legs);
        if (_tank.File.Swim is { } swim)
            AddBuoyancy(swim);
        AddPoints();
        _root.With(nameof(VehicleLODComponent), new JsonObject { ["lodGroup"] = $"@:{nameof(LodGroup)}" });
        return ModelReferences.AddTo(_root, LevelHeights.Zip(_levels), _references);
    }

    /// <returns>The node that the mount's drive rotates.</returns>
    private SceneNode AddMount(SceneNode parent, Mount mount)
    {
        SceneNode turretNode = parent.Add(new SceneNode(Named("TurretSceneNode"))
        {
            Position = mount.Ring - (mount.Carrier?.Ring ?? Vector3.Zero),
            Turn = Vector3.UnitY * mount.File.Heading,
            Layer = SceneLayers.VehicleRig
        });
        SceneNode turret = turretNode.Add(Named("Turret"), layer: SceneLayers.VehicleRig);
        AddSection(turret, mount.Turret, mount.Ring);

        SceneNode gun = turretNode.Add(Named("GunSceneNode"), mount.Trunnion - mount.Ring, SceneLayers.VehicleRig);
        AddSection(gun, mount.Gun, mount.Trunnion);
        SceneNode barrel = gun.Add(Named("GunDymSceneNode"), layer: SceneLayers.VehicleRig);
        AddSection(barrel, mount.Barrel, mount.Trunnion);
        SceneNode muzzle = barrel.Add(Named("FFPoint"), mount.Muzzles[0] - mount.Trunnion);
        foreach (Vector3 further in mount.Muzzles.Skip(1))
        {
            string point = barrel.Add("Muzzle", further - mount.Trunnion).Reference;
            Refer("tankFireTransforms", new JsonObject { ["guid"] = Mount.GunGuid(mount.Number), ["ffPoint"] = point, ["fireEffectPoint"] = point, ["gunDym"] = barrel.Reference });
        }

        if (mount == _tank.Main)
        {
            AddColliders(turret, mount.Turret.Bodies, mount.Ring);
            barrel.Add("EffectStart", muzzle.Position);
            turretNode.Add("FireForceFeedbackPoint", mount.Trunnion - mount.Ring);
            if (mount.File.Gun.MachineGun is not null)
                AddMachineGun(gun.Add(ModelReferences.MachineGunPoint, mount.MachineGunMuzzle - mount.Trunnion));
        }
        else
        {
            Refer("mutiTurretTrans", new JsonObject
            {
                ["turret"] = turretNode.Reference,
                ["gun"] = gun.Reference,
                ["dym"] = barrel.Reference,
                ["ffPoint"] = muzzle.Reference,
                ["fireEffectPoint"] = muzzle.Reference
            });
        }

        return turretNode;

        string Named(string node) => node + Mount.Suffix(mount.Number);
    }

    private void AddMachineGun(SceneNode muzzle) => Refer("simpleFireSystemTransforms", new JsonObject
    {
        ["simpleFirePointTransforms"] = new JsonArray(new JsonObject { ["ffPoint"] = muzzle.Reference, ["fireEffectPoint"] = muzzle.Reference })
    });

    /// <summary>Adds an entry to one of the lists by which the game finds the model's parts.</summary>
    private void Refer(string list, JsonNode entry) => ((JsonArray)(_references[list] ??= new JsonArray())).Add(entry);

    /// <summary>Adds a section's visible shape, its armour plates and its modules.</summary>
    /// <param name="origin">Position of the node in the vehicle.</param>
    private void AddSection(SceneNode node, Section section, Vector3 origin)
    {
        Matrix4x4 pose = Matrices.At(-origin);
        AddLevels(node, section.Name, section.Shape, pose);
        AddEquipment(node, section, origin);
        foreach ((int number, (Vector3 at, ChartMesh dish)) in section.Dishes.Index())
            AddDish(node.Add("Dish", at - origin, SceneLayers.VehicleRig), $"{section.Name}-dish{number}", dish);
        foreach (Footprint jet in section.Footprints.Where(mark => mark.Kind == "jet"))
            AddJet(node, jet.At - origin);

        SceneNode? plates = null, modules = null;
        foreach (HitBoxMesh sheet in section.Armour)
        {
            AddShape(plates ??= node.Add("HitBoxes"), sheet.NodeName, $"{section.Name}/plates", SceneLayers.HitBoxLayer, MeshMaker.Make(sheet.NodeName, sheet.Pieces, pose))
                .With("HitBox", ArmourOf(sheet, section.Part));
        }

        foreach (InnerModule module in section.Modules)
        {
            Mesh mesh = ModuleMesh(module, pose);
            AddShape(modules ??= node.Add(section.Part == Part.Turret ? "TurretInternalModule" : "Modules"), module.NodeName,
                    $"{section.Name}/modules", SceneLayers.InternalHitBoxLayer, mesh)
                .With("InternalModule", ModuleOf(module, section.Part, mesh));
        }
    }

    private void AddDish(SceneNode node, string name, ChartMesh shape)
    {
        AddLevels(node, name, shape, Matrix4x4.Identity);
        Attach(node, new JsonObject { ["$type"] = nameof(VehicleRadarAttachment), ["radarTransform"] = node.Reference, ["rotateSpeed"] = Balance.RadarSweep });
    }

    /// <summary>Adds an attachment of any kind, which names its class.</summary>
    private void Attach(SceneNode node, JsonObject attachment)
    {
        node.With(nameof(VehicleAttachmentMonoComponent), new JsonObject { ["slot"] = new JsonObject { ["attachment"] = attachment } });
        Refer("attachments", node.Reference);
    }

    /// <summary>Adds an attachment that has a component of its own to hold it.</summary>
    private void Attach(SceneNode node, string holder, string slot, JsonObject attachment)
    {
        node.With(holder, new JsonObject { [slot] = new JsonObject { ["attachment"] = attachment } });
        node.With(nameof(VehicleAttachmentMonoComponent), new JsonObject
        {
            ["attachmentSlotType"] = (int)EAttachmentSlotType.Specific,
            ["specificAttachmentMonoComponent"] = node.Reference
        });
        Refer("attachments", node.Reference);
    }

    /// <summary>
    /// Adds a plate or module, whose collider shells hit. Its renderer has no material, so it draws nothing, but it holds the part's size, and
    /// views of armour and modules give it a material of their own.
    /// </summary>
    private SceneNode AddShape(SceneNode parent, string name, string folder, int layer, Mesh mesh)
    {
        int number = parent.Count(name);
        JsonObject reference = _bundle.Add($"{folder}/{name}{(number > 0 ? $"-{number + 1}" : "")}.glb", mesh);
        return parent.Add(name, layer: layer)
            .With("MeshCollider", new JsonObject { ["mesh"] = reference })
            .With("MeshRenderer", new JsonObject { ["mesh"] = reference.DeepClone() });
    }

    internal static JsonObject ArmourOf(HitBoxMesh sheet, Part part)
    {
        var fields = new JsonObject
        {
            ["armorPart"] = (int)PartOf(part),
            ["hitBoxType"] = (int)(sheet.Kind switch
            {
                PlateKind.Spaced => HitBox.EHitBoxType.IntermittentArmor,
                PlateKind.Track => HitBox.EHitBoxType.TrackWheel,
                PlateKind.Reactive => HitBox.EHitBoxType.ReactiveArmor,
                _ => HitBox.EHitBoxType.Simple
            }),
            ["Armor"] = (int)Round(sheet.Thickness)
        };
        if (sheet.Kind == PlateKind.Reactive)
        {
            fields["reactiveMaxProtectPenetration"] = sheet.Thickness;
            fields["reactiveArmorSize"] = Balance.BrickGap;
            fields["IsOverrideAntiHEATArmor"] = true;
            fields["AntiHEATArmor"] = Balance.BrickAgainstJets;
        }

        return fields;
    }

    internal static JsonObject ModuleOf(InnerModule module, Part part, Mesh mesh)
    {
        var fields = new JsonObject
        {
            ["armorPart"] = (int)PartOf(part),
            ["moduleType"] = (int)Enum.Parse<EInternalModuleType>(module.Kind),
            ["HitPoint"] = (int)module.HitPoints
        };
        if (module.Serves is { } guid)
            fields["connectedModuleGuids"] = new JsonArray(guid);
        if (module.IsCrew)
            fields["internalArmor"] = 5;
        foreach (string role in module.Roles.Split('_', StringSplitOptions.RemoveEmptyEntries))
            fields[$"is{role}"] = true;

        // A hit on a wheel or track must not count as penetration, and no sight may report it so.
        if (module.Kind == nameof(EInternalModuleType.WheelOrTrack))
            fields["actAsPenetratedType"] = (int)EActAsPenetratedType.Off;
        if (module.Rack is { } rack)
        {
            fields["maxAmmoCapacity"] = rack.Rounds;
            fields["isReadyRack"] = rack.Ready;
            if (module.IsFar)
            {
                fields["isCustomAmmoRackInUseReloadTimeCoff"] = true;
                fields["customAmmoRackInUseReloadTimeCoff"] = Balance.FetchedFromAfar;
            }

            RackLayers.AddGroups(fields, mesh);
        }

        return fields;
    }

    private static EArmorPart PartOf(Part part) => part switch
    {
        Part.Turret => EArmorPart.Turret,
        Part.Gun => EArmorPart.Gun,
        Part.Barrel => EArmorPart.Dym,
        _ => EArmorPart.Hull
    };

    internal static Mesh ModuleMesh(InnerModule module, Matrix4x4 pose)
    {
        Vector3 Corner(int i) => module.Shape.Vertices[module.Shape.Triangles[i]].Position;
        IEnumerable<Vector3[]> faces = Enumerable.Range(0, module.Shape.TriangleCount).Select(i => new[] { Corner(i * 3), Corner(i * 3 + 1), Corner(i * 3 + 2) });
        return MeshMaker.Make(module.NodeName, faces, pose);
    }

    /// <summary>Adds colliders against the world. The armour blocks serve as their shapes, since they are convex.</summary>
    private void AddColliders(SceneNode node, IReadOnlyList<ConvexBody> bodies, Vector3 origin)
    {
        for (int i = 0; i < bodies.Count; i++)
        {
            Mesh mesh = MeshMaker.Make($"{node.Name}{i}", bodies[i].Faces(), Matrices.At(-origin));
            node.With("MeshCollider", new JsonObject { ["mesh"] = _bundle.Add($"colliders/{mesh.Name}.glb", mesh), ["convex"] = true });
        }
    }

    private void AddLevels(SceneNode node, string name, ChartMesh shape, Matrix4x4 pose)
    {
        for (int level = 0; level < _levels.Length; level++)
            AddLevel(node, level, AddMesh(name, shape, level, _atlas.UvOf, pose), _paint);
    }

    /// <returns>Null when nothing is left of the shape at this level of detail.</returns>
    private JsonObject? AddMesh(string name, ChartMesh shape, int level, Func<Vertex, Vector2> place, Matrix4x4 pose) =>
        MeshMaker.Make(name, shape, level, place, pose) is { } mesh ? _bundle.Add(level == 0 ? $"{name}.glb" : $"lod{level}/{name}.glb", mesh) : null;

    /// <summary>Shows a part: its finest LOD on the part's own node, the others on child nodes.</summary>
    private void AddLevel(SceneNode part, int level, JsonObject? mesh, JsonObject material)
    {
        if (mesh is null)
            return;

        SceneNode node = level == 0 ? part : part.Add($"Lod{level}", layer: SceneLayers.VehicleRig);
        AddRenderer(node, mesh, material);
        _levels[level].Add(node);
    }

    private static void AddRenderer(SceneNode node, JsonObject mesh, JsonObject material) =>
        node.With("MeshRenderer", new JsonObject { ["mesh"] = mesh.DeepClone(), ["materials"] = new JsonArray(material.DeepClone()) });

    /// <summary>Adds points that the game needs, such as those of the cameras.</summary>
    private void AddPoints()
    {
        Bounds hull = Tank.Around(_tank.Hull.Bodies), all = _tank.Extent;
        Vector3 middle = hull.Center with { X = 0 }, pivot = _tank.Main.Ring with { X = 0 };
        if (_tank.File is { IsBoat: true, Swim: { } swim })
        {
            // Bots aim at this point: the middle between mast and keel would be air above the deck. The camera stands over the same point.
            middle.Y = swim.Draught + (swim.Hold.Z - swim.Draught) * 0.6f;
            _root.Add("CenterOfGravity", middle with { Y = swim.Draught });
            foreach (float share in new[] { -0.5f, 0.5f })
                Refer("botPoints", _root.Add("FurtherBotPoint", middle + Vector3.UnitZ * (hull.Extents.Z * share)).Reference);
            pivot = middle;
        }
        else
        {
            _root.Add("CenterOfGravity", middle with { Y = hull.Min.Y + hull.Size.Y * (_tank.File.Tyres is null ? 0.4f : 0.2f) });
        }

        _root.Add("BotPoint", _tank.File.Legs is null ? middle : Tank.Around(_tank.Main.Turret.Bodies).Center);
        if (_tank.File.Bursts > 0)
            Refer("selfExplosionPoints", _root.Add(ModelReferences.LoadPoint, _tank.Main.Trunnion).Reference);

        // Smoke comes out of the exhausts. Without visible ones, it comes from below the rear edge of the deck.
        Vector3[] exhausts = [.. _tank.Hull.Footprints.Where(mark => mark.Kind is "exhaust" or "muffler").Select(mark => mark.At + mark.Normal * 0.1f)
            .DefaultIfEmpty(new Vector3(0, middle.Y, hull.Min.Z))];
        _root.Add("EngineSmoke", exhausts[0]);
        SceneNode smoke = _root.Add("engineSmokePoints");
        for (int i = 1; i < exhausts.Length; i++)
            smoke.Add($"{i}", exhausts[i]);
        _root.Add("EngineSound", new Vector3(0, middle.Y, (_tank.File.Engine.Deck.X + _tank.File.Engine.Deck.Y) / 2));

        // The game moves the parent up and down to set the camera's height. On a tank, both cameras stand on the turret's axis.
        _root.Add("CameraHeight", pivot with { Y = all.Max.Y }).Add("MainCameraFollowTarget", Vector3.UnitY * ViewAboveRoof);
        _root.Add("MainCameraGunner", new Vector3(0, _tank.Main.Trunnion.Y + 0.3f, _tank.Main.Ring.Z));
    }
}
