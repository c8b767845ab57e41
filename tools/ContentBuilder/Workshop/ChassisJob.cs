/*
 * Builds a chassis part whose wheels, mounts and track links are separate models for players to
 * choose from. Build makes the shapes, bakes them with the tub into one atlas, and writes the
 * shared paint, a model for each shape, the model of the tub, and last the catalogue that
 * describes the part. The catalogue finds the models only by name: the ids in Build return in
 * Definition as asset GUIDs, and the part's own GUID leads to the tub. Slots and Anchors likewise
 * feed both the model and the catalogue, which keeps their positions equal. Dimensions come
 * largely from ChassisShapes.Gear, which the shapes, the anchors and the drive share.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the part from which players compose a running gear, and the wheels, mounts and tracks among which they choose.</summary>
/// <param name="engine">The vehicle whose engine and paint it has.</param>
/// <param name="guns">The folder with the files of guns.</param>
public sealed class ChassisJob(string engine, string guns) : ContentJob
{
    /// <summary>The GUID by which designs refer to the part. It must never change.</summary>
    public const string Guid = "5e1f7c52-3a0d-4b7e-9c14-8a26d1b0f3c1";

    /// <summary>
    /// Build writes the paint under this name and the models refer to it by the same one, so both
    /// have to use this constant.
    /// </summary>
    private const string Paint = "chassis-paint.mat";

    /// <summary>Default mass of the vehicle, in kilograms.</summary>
    private const int Mass = 30000;

    /// <summary>Compression of the springs under the default mass, in metres.</summary>
    private const float Sinking = 0.115f;

    /// <summary>
    /// The outline runs from -2.4 to 2.4 along the vehicle and from 0.4 to 1 in height. Its upper
    /// edge is the height of the first three slots, so a change here calls for a look at Slots,
    /// Anchors and Modules, whose positions are set by hand.
    /// </summary>
    private static readonly BlockFile Tub = new()
    {
        Name = "Lower",
        Armour = new ArmourFile(40, 25, 20, 10, 15),
        Half = 0.95f,
        Side = [[-2.4f, 0.55f], [-2.1f, 0.4f], [1.9f, 0.4f], [2.4f, 0.66f], [2.3f, 1], [-2.4f, 1]]
    };

    /// <summary>Slots for other parts: in the middle, before and behind it, and below.</summary>
    private static readonly Vector3[] Slots = [new(0, 1, 0.1f), new(0, 1, 1.5f), new(0, 1, -1.5f), new(0, 0.7f, 0)];

    private readonly ChassisShapes _shapes = new();

    public override string Name => "vehicles/chassis";
    public override int Version => 6;
    public override IReadOnlyList<string> Inputs => [engine, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float TypicalSeconds => 6;

    /// <summary>
    /// The order of steps matters: the atlas needs all shapes, and the models need the atlas.
    /// </summary>
    public override void Build(JobOutput output)
    {
        (string Id, ChartMesh Shape, Vector2 Size)[] wheels =
        [
            ("road-dish", _shapes.Road("dish"), RoadSize), ("road-saucer", _shapes.Road("saucer"), RoadSize), ("road-steel", _shapes.Road("steel"), RoadSize),
            ("tyre", _shapes.Tyre(0.5f, 0.26f), new Vector2(0.26f, 0.5f)),
            ("roller-twin", _shapes.Roller(isTwin: true), new Vector2(0.1f, 0.15f)), ("roller-single", _shapes.Roller(isTwin: false), new Vector2(0.1f, 0.15f)),
            ("sprocket-fine", _shapes.Sprocket(isCoarse: false), new Vector2(0.2f, 0.4f)), ("sprocket-coarse", _shapes.Sprocket(isCoarse: true), new Vector2(0.2f, 0.4f)),
            ("idler-plain", _shapes.Idler("plain"), new Vector2(0.12f, 0.3f)), ("idler-dish", _shapes.Idler("dish"), new Vector2(0.12f, 0.3f))
        ];
        (string Id, ChartMesh Shape)[] mounts =
        [
            ("arm-slim", _shapes.Arm(ArmLength, isBroad: false)), ("arm-broad", _shapes.Arm(ArmLength, isBroad: true)),
            ("bracket-bent", _shapes.Bracket(isPlate: false)), ("bracket-plate", _shapes.Bracket(isPlate: true)),
            ("drive-round", _shapes.FinalDrive(isRound: true)), ("drive-square", _shapes.FinalDrive(isRound: false)),
            ("tensioner-arm", _shapes.Tensioner(isScrew: false)), ("tensioner-screw", _shapes.Tensioner(isScrew: true))
        ];
        (string Id, ChartMesh Shape)[] links = [("link-plate", _shapes.Link("plate")), ("link-bars", _shapes.Link("bars")), ("link-pads", _shapes.Link("pads"))];
        // This one body gives the visible tub, its collider and its armour plates, so the three
        // agree in shape.
        ConvexBody body = ArmourBlocks.Build(Tub);
        ChartMesh tub = _shapes.Tub(body);
        VehicleFile donor = SourceFile.Read<VehicleFile>(engine);
        // Shapes that are shown in a model have to be in this list, because all models share the
        // one paint. The size follows the quality up to 1024: 512 stays 512, and 2048 becomes
        // 1024. The donor's paint is used without its number.
        TextureAtlas atlas = TextureAtlas.Bake(
            Math.Min(output.Quality, 1024), new PaintShop(donor.Paint with { Number = null }),
            [.. wheels.Select(static wheel => wheel.Shape), .. mounts.Select(static mount => mount.Shape), .. links.Select(static link => link.Shape), tub]);

        output.Write($"BuiltInRes/vehicles/{Paint}", PartModel.PackPaint(atlas));
        foreach ((string id, ChartMesh shape, Vector2 size) in wheels)
        {
            // Size holds the width first and the radius second, the other way round than the
            // arguments of Tyre: the tyre has a width of 0.26 and a radius of 0.5.
            WriteModel(id, root => root.With(nameof(DIYProceduralWheelConfigComponent), new JsonObject { ["WheelWidth"] = size.X, ["WheelRadius"] = size.Y }), shape);
        }

        // Mounts and links need no size component. Arms get their own one in WriteModel, which
        // knows them by their id.
        foreach ((string id, ChartMesh shape) in mounts)
            WriteModel(id, static _ => { }, shape);
        foreach ((string id, ChartMesh shape) in links)
            WriteModel(id, static _ => { }, shape);
        WriteTub();
        output.Write("BuiltInRes/vehicles/chassis.diyassemble", Catalogue(donor, Picture()));

        // The beginning of the id decides how the model is built: "arm-" gives a node of its own
        // with a mount component, "link-" a turned node, and anything else hangs directly on the
        // root. Renaming an id can therefore change its structure. The furnish step runs before
        // the shape is added.
        void WriteModel(string id, Action<SceneNode> furnish, ChartMesh shape)
        {
            var model = new PartModel(id, atlas, Paint);
            furnish(model.Root);
            if (id.StartsWith("arm-"))
            {
                // The pivot lies before and above the hub.
                SceneNode arm = model.Root.Add("Arm", layer: SceneLayers.VehicleRig);
                model.Show(arm, id, shape);
                // The component refers to the arm's node, not to the root, and gets the same pivot
                // from which the length of the arm mesh was derived.
                model.Root.With(nameof(DIYProceduralRoadWheelMountComponent), new JsonObject { ["armTransform"] = arm.Reference, ["localOffset"] = SceneNode.Vector(ArmPivot) });
            }
            else if (id.StartsWith("link-"))
            {
                // The game wants the upper side of a link towards the wheels.
                model.Show(model.Root.Add(new SceneNode("Link") { Layer = SceneLayers.VehicleRig, Turn = new Vector3(0, 0, 180) }), id, shape);
            }
            else
            {
                model.Show(model.Root, id, shape);
            }

            // The id becomes the file name, and Asset gives the same id as asset GUID. A model
            // that is renamed here only would no longer be found from the catalogue.
            output.Write($"BuiltInRes/vehicles/{id}.{DIYProceduralTrackData.TrackABExtension}", model.ToBytes());
        }

        PngTexture Picture()
        {
            // The picture shows a whole gear on the tub, although the model of the part has only
            // the tub, since the wheels are separate models. The tub is added to the assembled
            // mesh, so the tub itself stays as it was baked.
            ChartMesh all = new RunningGear(new Shapes(), ChassisShapes.Gear with { Style = "dish", WheelWidth = 0.11f, Rows = [[-0.11f, 0.11f]] }).Assembled();
            all.Add(tub);
            return PartPicture.Draw("chassis", all, donor.Paint with { Number = null });
        }

        // The path is asked of a data object that has only the GUID, so the file lies where the
        // game's own class looks for that GUID.
        void WriteTub() => output.Write($"BuiltInRes/vehicles/{new DIYProceduralTrackData { itemGUID = Guid }.ABLoadUri}", Model(atlas, body, tub));
    }

    private static Vector2 RoadSize => new(ChassisShapes.Gear.WheelWidth, ChassisShapes.Gear.WheelRadius);
    private static Vector3 ArmPivot => new(0, 0.14f, 0.32f);
    /// <summary>
    /// About 0.35, the root of 0.14² + 0.32². It is derived, so that the mesh of the arm and the
    /// offset in its component change together.
    /// </summary>
    private static float ArmLength => ArmPivot.Length();

    /// <summary>
    /// Named points of the part. Those for wheels mark the bottom of a wheel, not its centre: the first road wheel, the first roller, the
    /// sprocket and the idler.
    /// </summary>
    private static (string Name, Vector3 At)[] Anchors =>
    [
        ("RoadWheelStartPoint", new Vector3(0, 0, ChassisShapes.Gear.WheelZ.Y)),
        ("SupportWheelStartPoint", Lowest(ChassisShapes.Gear.Rollers[0])),
        ("BackUpperWheelPoint", Lowest(ChassisShapes.Gear.Sprocket)),
        ("FrontUpperWheelPoint", Lowest(ChassisShapes.Gear.Idler)),
        ("EngineSmoke", new Vector3(0.6f, 0.95f, -2.45f)), ("EngineSound", new Vector3(0, 0.8f, -1.8f)), ("BotPoint", new Vector3(0, 0.8f, 0)),
        ("CenterOfGravity", new Vector3(0, 0.5f, 0))
    ];

    /// <summary>
    /// A wheel of the gear is packed as position along the vehicle, height and radius. The result
    /// has the height less the radius: (1.9, 0.7, 0.3) gives (0, 0.4, 1.9). The sideways position
    /// is 0.
    /// </summary>
    private static Vector3 Lowest(Vector3 wheel) => new(0, wheel.Y - wheel.Z, wheel.X);

    /// <summary>
    /// Builds the tree of nodes first and collects references to them in one component on the root
    /// at the end, because a reference needs its node to exist.
    /// </summary>
    private byte[] Model(TextureAtlas atlas, ConvexBody body, ChartMesh tub)
    {
        var model = new PartModel("chassis", atlas, Paint);
        SceneNode root = model.Root, main = root.Add("MainBody", layer: SceneLayers.VehicleRig);
        model.Show(main, "tub", tub);
        model.AddCollider(main, body);

        // The children of these two nodes become the lists of hit boxes and modules below, so
        // nothing else should be hung under them.
        SceneNode plates = root.Add("HitBoxes"), modules = root.Add("Modules");
        foreach (HitBoxMesh sheet in ArmourUnion.Join([body], []))
            model.AddHidden(plates, sheet.NodeName, SceneLayers.HitBoxLayer, MeshMaker.Make(sheet.NodeName, sheet.Pieces, Matrix4x4.Identity))
                .With("HitBox", TankModel.ArmourOf(sheet, Part.Hull));
        foreach (InnerModule module in Modules())
        {
            // The same mesh goes into the hidden object and into the module's data, which keeps
            // both to one shape.
            Mesh mesh = TankModel.ModuleMesh(module, Matrix4x4.Identity);
            model.AddHidden(modules, module.NodeName, SceneLayers.InternalHitBoxLayer, mesh).With("InternalModule", TankModel.ModuleOf(module, Part.Hull, mesh));
        }

        // The keys are the field names of DIYProceduralTrackReference and have to be spelled as
        // there, including "HitBoxs".
        var fields = new JsonObject { ["VehicleDynamics"] = root.Add("VehicleDynamics", layer: SceneLayers.VehicleRig).Reference, ["MainBody"] = main.Reference };
        // An anchor's name is used three times: for its node, for the field here, and for the
        // field that Definition sets by reflection. A new anchor therefore needs a field of that
        // name in both classes.
        foreach ((string name, Vector3 at) in Anchors)
            fields[name] = root.Add(name, at).Reference;
        // Numbers count from 0, so the nodes are Slot0 to Slot3. Definition lists slotInfos from
        // the same array, so a slot has the same index in both.
        fields["slotTransforms"] = ModelReferences.List(Slots.Select((at, number) => root.Add($"Slot{number}", at)));
        // Taken after the tub has been shown under the main node, so that its renderer is in the
        // list.
        fields["renderers"] = ModelReferences.List(main.Tree);
        fields["colliders"] = new JsonArray(main.Reference);
        fields["HitBoxs"] = ModelReferences.List(plates.Children);
        fields["InternalModules"] = ModelReferences.List(modules.Children);
        root.With(nameof(DIYProceduralTrackReference), fields);
        return model.ToBytes();
    }

    /// <summary>
    /// Engine, transmission and oil tank lie behind the middle, at negative z, and the driver
    /// before it at 1.4. The boxes are placed by hand to suit the tub and do not follow when its
    /// outline changes.
    /// </summary>
    private InnerModule[] Modules() =>
    [
        new("Engine", "", 200, _shapes.Box(new Vector3(0, 0.72f, -1.35f), new Vector3(0.9f, 0.45f, 0.9f))),
        new("Transmission", "", 150, _shapes.Box(new Vector3(0, 0.66f, -2.02f), new Vector3(1.1f, 0.3f, 0.3f))),
        new("OilTank", "", 100, _shapes.Box(new Vector3(0.66f, 0.7f, -1.3f), new Vector3(0.3f, 0.4f, 0.8f))),
        new("Crew", "Driver", 80, _shapes.Box(new Vector3(-0.42f, 0.72f, 1.4f), new Vector3(0.42f, 0.45f, 0.5f)))
    ];

    private static byte[] Catalogue(VehicleFile donor, PngTexture picture)
    {
        const string main = "chassis-parts.json";
        // The bundle is told the name of its main entry at the start, and the list is added under
        // that same name at the end.
        var bundle = new BundleBuilder(main);
        JsonNode part = RecordBundle.Embed<RecordAsset>(Definition(donor, picture), bundle),
            list = RecordBundle.Embed<RecordAsset>(new DIYDataBuildAssemble { buildGuid = "tarnhold.chassis" }, bundle);
        // The template is a tree of nodes and not a record, so its reference is put into the JSON
        // after the part has been embedded. The controller parameter must be set in Definition, or
        // this line fails on null.
        part["tankControllerParameter"]!["TankWheelCollider"] = bundle.Add("wheel.node.json", WheelTemplate().ToJson());
        // References are filled from the inside out: the part gets its wheel before it is added,
        // and the list gets the part before it is added itself.
        list["buildMap"] = new JsonArray(bundle.Add("chassis.json", (JsonObject)part));
        bundle.Add(main, (JsonObject)list);
        return bundle.ToBytes();
    }

    /// <summary>
    /// Describes the part for the game. The texts are given as keys and the models as ids, so this
    /// method loads neither; a wrong id or key does not fail here.
    /// </summary>
    private static DIYProceduralTrackData Definition(VehicleFile donor, PngTexture picture)
    {
        // The order is that of the presets. The index of the tyre is looked up in this array, here
        // 3, so wheels can be added or moved; without "tyre" it would be -1.
        string[] wheels = ["road-dish", "road-saucer", "road-steel", "tyre"];
        var part = new DIYProceduralTrackData
        {
            Name = "chassis",
            itemGUID = Guid,
            displayName = TextKey.Of("part_chassis"),
            description = TextKey.Of("part_chassis_about"),
            icon = picture,
            rank = 1,
            hp = 600,
            isModuleReady = true,
            slotInfos = [.. Slots.Select(static at => new DIYSlotInfo { position = at })],
            RoadWheelPresets = [.. wheels.Select(Wheel)],
            tirePresetIndex = Array.IndexOf(wheels, "tyre"),
            SupportWheelPresets = [Wheel("roller-twin"), Wheel("roller-single")],
            SprocketWheelPresets = [Wheel("sprocket-fine"), Wheel("sprocket-coarse")],
            IdlerWheelPresets = [Wheel("idler-plain"), Wheel("idler-dish")],
            RoadMountPresets = [Mount("arm-slim"), Mount("arm-broad")],
            SupportMountPresets = [Mount("bracket-bent"), Mount("bracket-plate")],
            SprocketMountPresets = [Mount("drive-round"), Mount("drive-square")],
            IdlerMountPresets = [Mount("tensioner-arm"), Mount("tensioner-screw")],
            TrackPresets = [Track("link-plate"), Track("link-bars"), Track("link-pads")],
            roadWheelInterval = 0.1f,
            supportWheelInterval = 0.48f,

            // Two wheels side by side, 0.1 m apart, stand in the middle of the belt.
            idlerWheelOffset = -0.15f,
            trackSpacing = ChassisShapes.Gear.TrackX,
            tankControllerParameter = Drive(donor)
        };
        // GetField finds public fields only and returns null for an unknown name, so a misspelled
        // anchor stops the build here with a null reference.
        foreach ((string name, Vector3 at) in Anchors)
            typeof(DIYProceduralTrackData).GetField(name)!.SetValue(part, new VehicleObjectTransformData { localPosition = at });
        return part;

        // The key of the text is derived from the id: "road-dish" is shown with the text
        // "gear_road-dish", so a new wheel needs a text as well as a model.
        static ProceduralWheelPreset Wheel(string id) => new() { WheelName = TextKey.Of($"gear_{id}"), VisualModel = Asset(id) };
        static ProceduralWheelMountPreset Mount(string id) => new() { MountName = TextKey.Of($"gear_{id}"), VisualModel = Asset(id) };
        // Left and right use the same mesh. The distance between links is the pitch of the gear,
        // so links of another length need another pitch.
        static ProceduralTrackPreset Track(string id) => new()
        {
            TrackName = TextKey.Of($"gear_{id}"),
            LeftTrackMeshes = [Asset(id)],
            RightTrackMeshes = [Asset(id)],
            TrackDistance = ChassisShapes.Gear.Pitch
        };
        // The id must be one that Build writes as a model.
        static AssetProp Asset(string id) => new() { assetGUID = id };
    }

    /// <summary>
    /// Lets VehicleRecords work out the drive as for a complete vehicle, then replaces the data of
    /// the tracks with those of a composed gear.
    /// </summary>
    private static TankControllerParameter Drive(VehicleFile donor)
    {
        // A copy of the donor keeps its engine, but gets the default mass and the gear of the
        // chassis. Tyres are cleared, so that the copy has tracks only.
        VehicleFile file = donor with { Mass = Mass, Gear = ChassisShapes.Gear, Tyres = null };
        // The function that would supply a gun throws, so the build stops if the drive ever comes
        // to ask for one, instead of going on with a made-up gun.
        TankControllerParameter drive = new VehicleRecords(file, static _ => throw new InvalidOperationException("The drive needs no gun.")).Drive();
        // The vertical offset is what is left of the unloaded wheel's drop after the springs sink
        // under the default mass, less the height of a link: 0.28 * 0.7 = 0.196, and 0.196 - 0.115
        // = 0.081 before the link is taken off.
        drive.TrackData = new DIYVehicleTrackData
        {
            Name = "chassis-tracks",
            trackWidthSizeType = ETrackWidthSizeType.Manual,
            manualTrackWidth = ChassisShapes.Gear.TrackWidth,
            suspensionYOffSet = SuspensionRest - Sinking - ChassisShapes.Gear.LinkHeight,
            wheelBoneYOffset = 0.05f,
            firstWheelBoneZOffset = 0,
            lastWheelBoneZOffset = 0
        };
        return drive;
    }

    /// <summary>Distance by which an unloaded wheel hangs below its position.</summary>
    private static float SuspensionRest => 0.28f * (1 - 0.3f);

    /// <summary>
    /// Template of the wheels. Its springs and grip equal those that the inspector shows for an untouched part, so that the first change of a value
    /// changes nothing else.
    /// </summary>
    private static SceneNode WheelTemplate()
    {
        // An untouched property object on an empty part supplies the defaults, so the numbers
        // follow the game's class and are not kept a second time here. Only the mass of the wheel
        // is a number of its own.
        var values = new DIYUserCustomizeProceduralTrackProperty(new DIYProceduralTrackData());
        return new SceneNode("TankWheelCollider").With("WheelCollider", new JsonObject
        {
            ["radius"] = values.roadWheelRadius.GetValue(),
            ["mass"] = 20,
            ["suspensionDistance"] = values.suspensionDistance.GetValue(),
            ["forceAppPointDistance"] = values.forceAppPointDistance.GetValue(),
            ["suspensionSpring"] = new JsonObject
            {
                ["spring"] = values.suspensionSpring.GetValue(),
                ["damper"] = values.suspensionDamper.GetValue(),
                ["targetPosition"] = values.suspensionTargetPosition.GetValue()
            },
            ["forwardFriction"] = Friction(values.forwardExtremumSlip, values.forwardExtremumValue, values.forwardAsymptoteSlip,
                values.forwardAsymptoteValue, values.forwardStiffness),
            ["sidewaysFriction"] = Friction(values.sidewaysExtremumSlip, values.sidewaysExtremumValue, values.sidewaysAsymptoteSlip,
                values.sidewaysAsymptoteValue, values.sidewaysStiffness)
        });

        // Names and values are paired by position, so callers must pass slip and value of the
        // extremum, slip and value of the asymptote, and then the stiffness. Zip ends with the
        // shorter list: with four values the stiffness would be left out without an error.
        static JsonObject Friction(params FloatClampToggleableProperty[] curve) => new(
            ((string[])["extremumSlip", "extremumValue", "asymptoteSlip", "asymptoteValue", "stiffness"])
                .Zip(curve, static (name, value) => KeyValuePair.Create(name, (JsonNode?)value.GetValue())));
    }
}
