using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>Packs an aircraft for the game: the tree of its parts, with meshes, plates, modules and paint.</summary>
public sealed partial class AircraftModel
{
    /// <summary>Height of the pilot's camera above the hull, in metres. Lower down, the fin would hide the target.</summary>
    private const float ViewAbove = 1.6f;
    private const float RocketCrossing = 750;

    /// <summary>LOD thresholds: each level is drawn down to this fraction of the screen's height.</summary>
    private static readonly float[] LevelHeights = [0.25f, 0.08f, 0.025f, 0];

    private readonly Airframe _frame;
    private readonly FlightSolver _solver;
    private readonly BundleBuilder _bundle = new(TankModel.TreeFile);
    private readonly TextureAtlas _atlas;
    private readonly JsonObject _paint;
    private readonly SceneNode _root, _seen, _dynamics;
    private readonly List<SceneNode>[] _levels = [.. LevelHeights.Select(static _ => new List<SceneNode>())];

    /// <summary>The lists by which the flight model finds its parts.</summary>
    private readonly JsonObject _parts = [];

    private AircraftModel(Airframe frame, TextureAtlas atlas)
    {
        (_frame, _solver, _atlas) = (frame, new FlightSolver(frame), atlas);
        _paint = new MaterialMaker(_bundle).Add("paint", _atlas.ToPicture, "vehiclelit");
        _root = new SceneNode(frame.File.Id) { Layer = SceneLayers.VehicleRig };
        (_seen, _dynamics) = (_root.Add("Refer"), _root.Add("Dynamics"));
    }

    public static byte[] Pack(Airframe frame, TextureAtlas atlas)
    {
        var model = new AircraftModel(frame, atlas);
        model._bundle.Add(TankModel.TreeFile, model.Tree().ToJson());
        return model._bundle.ToBytes();
    }

    private SceneNode Tree()
    {
        Show(_seen.Add("Hull"), "hull", _frame.Hull, Matrix4x4.Identity);
        if (MeshMaker.Make("glass", _frame.Glass, 0, _atlas.UvOf, Matrix4x4.Identity) is { } glass)
            ShowClear(_seen.Add("Glass"), glass, new Color(0.05f, 0.09f, 0.12f, 0.5f), smoothness: 0.93f);
        _frame.Surfaces.ForEach(AddSurface);
        AddEngines();

        SceneNode weapons = _root.Add("FFRefer");
        (SceneNode Turret, SceneNode Gun, SceneNode Barrel)[] turrets = [.. _frame.File.Turrets.Select(AddTurret)];
        var fields = new JsonObject
        {
            [nameof(FlightReferenceManager.MainCameraFollowTarget)] = _root.Add("MainCameraFollowTarget", Vector3.UnitY * (_frame.Extent.Max.Y + ViewAbove)).Reference,
            [nameof(FlightReferenceManager.BotPoint)] = _root.Add("BotPoint").Reference,
            [nameof(FlightReferenceManager.dynamicReferenceManager)] = _dynamics.Reference,
            [nameof(FlightReferenceManager.refer)] = _seen.Reference,
            [nameof(FlightReferenceManager.dynamics)] = _dynamics.Reference,
            [nameof(FlightReferenceManager.landingAnimator)] = AddGear().Reference,
            [nameof(FlightReferenceManager.hitBoxes)] = ModelReferences.List(AddPlates()),
            [nameof(FlightReferenceManager.internalModules)] = ModelReferences.List(AddModules()),
            [nameof(FlightReferenceManager.FFRefer)] = weapons.Reference,
            [nameof(FlightReferenceManager.flightFireRefers)] = new JsonArray([.. _frame.File.Weapons.Select(weapon => new JsonObject
            {
                [nameof(FlightFireRefer.FFPoints)] = ModelReferences.List(weapon.AllPoints.Select(point =>
                    (weapon.Turret is { } on ? turrets[on].Barrel : weapons).Add(FirePoint(weapon, point)))),
                [nameof(FlightFireRefer.stores)] = ModelReferences.List(AddStores(weapon))
            })]),
            [nameof(FlightReferenceManager.flightTurretRefers)] = new JsonArray([.. turrets.Select(turret => new JsonObject
            {
                [nameof(FlightTurretRefer.Turret)] = turret.Turret.Reference,
                [nameof(FlightTurretRefer.Gun)] = turret.Gun.Reference,
                [nameof(FlightTurretRefer.Dym)] = turret.Barrel.Reference
            })])
        };

        _root.Add("CenterOfGravity").With(nameof(CenterOfGravity), []);
        _dynamics.With(nameof(DynamicReferenceManager), _parts);
        JsonNode[] forms = [.. LevelHeights.Zip(_levels, (height, nodes) => new JsonObject { ["height"] = height, ["renderers"] = ModelReferences.List(nodes) })];
        return _root.With(nameof(LodGroup), new JsonObject { ["levels"] = new JsonArray(forms) }).With(nameof(FlightReferenceManager), fields);
    }

    /// <summary>Adds a turret on a ring that has the turret's heading at rest.</summary>
    private (SceneNode, SceneNode, SceneNode) AddTurret(GunTurretFile file, int number)
    {
        SceneNode turret = _seen.Add(new SceneNode($"Ring{number}") { Position = file.At, Turn = Vector3.UnitY * file.Heading }).Add("Turret");
        SceneNode gun = turret.Add("Gun"), barrel = gun.Add("Dym");
        Show(barrel, $"turret{number}", _frame.Turrets[number], Matrix4x4.Identity);
        return (turret, gun, barrel);
    }

    /// <summary>
    /// Makes a fire point. Those of the store "rocket" point inwards: the game lets only guns converge, and straight rockets would pass on both
    /// sides of a tank.
    /// </summary>
    private static SceneNode FirePoint(WeaponFile weapon, Vector3 at) =>
        new("FFPoint") { Position = at, Turn = Vector3.UnitY * (weapon.Store == "rocket" ? -Atan2(at.X, RocketCrossing) / Matrices.Degree : 0) };

    private List<SceneNode> AddStores(WeaponFile weapon) => !_frame.Stores.TryGetValue(weapon, out ChartMesh? shape) ? [] : [.. weapon.AllPoints.Select(point =>
    {
        SceneNode store = _seen.Add($"Store{_seen.Children.Count}", point);
        Show(store, store.Name, shape, Matrix4x4.Identity);
        return store;
    })];

    /// <summary>Adds the plates that shells hit. Those that are large enough to matter also collide with the world.</summary>
    private List<SceneNode> AddPlates()
    {
        const float smallestSolid = 3;
        SceneNode plates = _root.Add("HitBoxes"), solids = _root.Add("Solids", layer: SceneLayers.VehicleRig);
        return [.. _frame.Skin.Plates.Select(plate =>
        {
            Mesh mesh = MeshMaker.Make(plate.NodeName, plate.Pieces, Matrix4x4.Identity);
            if (Bounds.Of([.. plate.Pieces.SelectMany(piece => piece)]).Size.Length() > smallestSolid)
                solids.With(nameof(MeshCollider), new JsonObject { ["mesh"] = _bundle.Add($"colliders/{plate.Name}.glb", mesh), ["convex"] = true });
            return AddShape(plates, SceneLayers.HitBoxLayer, mesh)
                .With(nameof(HitBox), new JsonObject { ["armorPart"] = (int)EArmorPart.Hull, ["Armor"] = (int)plate.Thickness });
        })];
    }

    private List<SceneNode> AddModules()
    {
        SceneNode modules = _root.Add("Modules");
        return [.. _frame.Modules.Select(module =>
        {
            Mesh mesh = TankModel.ModuleMesh(module, Matrix4x4.Identity);
            return AddShape(modules, SceneLayers.InternalHitBoxLayer, mesh).With(nameof(InternalModule), TankModel.ModuleOf(module, Part.Hull, mesh));
        })];
    }

    /// <summary>
    /// Adds a part with its collider. Its renderer has no material: it draws nothing, but tells the game how large the part is.
    /// </summary>
    private SceneNode AddShape(SceneNode parent, int layer, Mesh mesh)
    {
        JsonObject reference = _bundle.Add($"{parent.Name}/{parent.Children.Count}.glb", mesh);
        return parent.Add(mesh.Name, layer: layer)
            .With(nameof(MeshCollider), new JsonObject { ["mesh"] = reference })
            .With(nameof(MeshRenderer), new JsonObject { ["mesh"] = reference.DeepClone() });
    }

    /// <summary>Shows a part: its finest LOD on the part's own node, the others on child nodes.</summary>
    private void Show(SceneNode part, string name, ChartMesh shape, Matrix4x4 pose)
    {
        for (int level = 0; level < _levels.Length; level++)
        {
            if (MeshMaker.Make(name, shape, level, _atlas.UvOf, pose) is { } mesh)
                _levels[level].Add(AddRenderer(level == 0 ? part : part.Add($"Lod{level}"), $"lod{level}/{name}", mesh, _paint));
        }
    }

    /// <summary>
    /// Adds a transparent part: glass, or the blur of a propeller. Its material is marked as transparent, or the game would paint it like the rest.
    /// </summary>
    private SceneNode ShowClear(SceneNode node, Mesh mesh, Color colour, float smoothness, Texture? picture = null)
    {
        JsonObject values = picture is null ? [] : new() { ["_BaseMap"] = _bundle.Add($"{mesh.Name}.dds", picture) };
        var conversion = new IndexCoreRPMatParam { coreRPShaderType = eCoreRPShaderType.Transparency, transparencyMatParam = { color = colour, smoothness = smoothness } };
        return AddRenderer(node, mesh.Name, mesh, _bundle.Add($"{mesh.Name}.mat.json", new JsonObject { ["shader"] = "transparent", ["values"] = values }))
            .With(nameof(CoreRPMatComponent), new JsonObject { ["isComponentBased"] = true, ["indexCoreRPMatParams"] = new JsonArray(Values(conversion)) });
    }

    private SceneNode AddRenderer(SceneNode node, string path, Mesh mesh, JsonObject material) =>
        node.With(nameof(MeshRenderer), new JsonObject { ["mesh"] = _bundle.Add($"{path}.glb", mesh), ["materials"] = new JsonArray(material.DeepClone()) });

    private JsonNode Values<T>(T record) where T : class => RecordBundle.Embed(record, _bundle);

    private void List(string list, SceneNode part) => ((JsonArray)(_parts[list] ??= new JsonArray())).Add(part.Reference);
}
