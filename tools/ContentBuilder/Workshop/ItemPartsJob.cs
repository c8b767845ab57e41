/*
 * Makes the loose parts of the workshop in one run: a shared paint, a model per part and one
 * bundle of records. Build gathers Items from five methods, which set up shapes and game data but
 * write nothing, and bakes all their shapes into a single atlas. A loop then completes the record
 * of each item, draws its icon and lets Item.Build lay out the nodes and components of the model.
 * What an item has beyond its shape, such as a plate or a muzzle, decides which components it
 * gets. The loop changes the same record objects that the bundle packs, so the bundle must come
 * last.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the parts that go onto and into vehicles: boxes and lamps, armour, modules, small guns, a sight, a trailer.</summary>
/// <param name="donor">The vehicle whose paint the parts have.</param>
/// <param name="guns">The folder with the files of guns.</param>
public sealed class ItemPartsJob(string donor, string guns) : ContentJob
{
    private const string Paint = "item-paint.mat";

    /// <summary>Size of the trailer's tyres.</summary>
    private const float TyreRadius = 0.42f, TyreWidth = 0.24f;

    private readonly Shapes _shapes = new();

    public override string Name => "vehicles/items";
    public override int Version => 17;
    /// <summary>
    /// The file system promises no order, so the names are sorted to give the same list on each
    /// run. The folder must exist, or the enumeration throws.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [donor, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float TypicalSeconds => 20;

    public override void Build(JobOutput output)
    {
        // Keeps the donor's colours but drops its number and pattern, so that neither shows on a
        // part.
        PaintFile paint = SourceFile.Read<VehicleFile>(donor).Paint with { Number = null, Pattern = null };
        Item[] items = [.. Fittings(), .. Armour(), .. Modules(), .. Weapons(), .. Others()];
        // The size passed on never exceeds 1024: a quality of 2048 gives 1024, one of 512 stays
        // 512. A shape that Item.Shapes leaves out is not baked.
        TextureAtlas atlas = TextureAtlas.Bake(Math.Min(output.Quality, 1024), new PaintShop(paint), [.. items.SelectMany(static item => item.Shapes)]);
        output.Write($"BuiltInRes/vehicles/{Paint}", PartModel.PackPaint(atlas));
        foreach (Item item in items)
        {
            // The GUID comes from the Id alone, and designs refer to parts by GUID. A new Id
            // therefore makes a new part, which existing designs do not find.
            DIYBaseData part = item.Data;
            (part.Name, part.itemGUID) = ($"item-{item.Id}", PartRecords.GuidOf($"item/{item.Id}"));
            (part.displayName, part.description) = (TextKey.Of($"part_{item.Id}"), TextKey.Of($"part_{item.About}_about"));

            // Items come after the parts of vehicles in the list: a player who looks for a turret must not have to scroll past all boxes.
            part.weight = 10_000;
            // Draws Seen instead of Shape, so that the trailer appears with its wheels.
            part.icon = PartPicture.Draw(item.Id, item.Seen, paint);
            var model = new PartModel(item.Id, atlas, Paint);
            item.Build(model, paint.Base);
            output.Write($"BuiltInRes/vehicles/{part.ABLoadUri}", model.ToBytes());
        }

        // By now the loop has set the names, GUIDs, texts, weights and icons of these records.
        output.Write("BuiltInRes/vehicles/items.diyassemble",
            RecordBundle.Pack(new DIYDataBuildAssemble { Name = "item-parts", buildGuid = "tarnhold.items", buildMap = [.. items.Select(static item => item.Data)] }));
    }

    /// <summary>
    /// Shapes from Fixed are turned by -90 degrees about X; those from Standing and Upright are
    /// taken as they come. The "!" marks rely on FittingShapes knowing the kinds used here.
    /// </summary>
    private Item[] Fittings()
    {
        var fittings = new FittingShapes(_shapes);
        return
        [
            Plain("stowage", fittings.Fixed(new FittingFile { Kind = "box", Size = [0.5f, 0.9f, 0.35f] })!.Transformed(Matrices.TurnX(-90))),
             Lying("drum", 0.9f, 0.28f), Lying("roll", 1.1f, 0.14f), Lying("tool", 1.1f), Lying("log", 2.2f, 0.14f), Lying("links", 5, 0.4f),
            Lying("muffler", 0.8f, 0.14f), Lying("hatch", 0.28f), Standing("searchlight", 0.22f), Standing("launchers", 4), Standing("mast", 1.6f, 0.7f),
            Plain("antenna", fittings.Upright(new FittingFile { Kind = "antenna", Size = [2.2f] }, Vector3.Zero, Vector3.UnitY)!)
        ];

        // The kind is also the Id, so it ends up in the GUID, the text key and the name of the
        // model. What the sizes mean depends on the kind.
        Item Lying(string kind, params float[] size) => Plain(kind, fittings.Fixed(new FittingFile { Kind = kind, Size = size })!.Transformed(Matrices.TurnX(-90)));
        Item Standing(string kind, params float[] size) => Plain(kind, fittings.Standing(new FittingFile { Kind = kind, Size = size })!);
        Item Plain(string id, ChartMesh shape) => new(id, new DIYItemData { hp = 10 }, nameof(DIYItemReference), shape);
    }

    /// <summary>
    /// The plate of the brick lies slightly outside its shape. The shape is 0.1 high with its
    /// middle at 0.05, the plate 0.11 with its middle at 0.055, so both stand on Y = 0 and the
    /// plate reaches 0.01 higher. The skirt has a single sheet without thickness, in the middle of
    /// its board.
    /// </summary>
    private Item[] Armour() =>
    [
        new("brick", new DIYItemData { hp = 10 }, nameof(DIYItemReference), _shapes.Box(new(0, 0.05f, 0), new(0.32f, 0.1f, 0.26f), 0.012f, Surface.Paint, own: true))
        {
            Plate = new HitBoxMesh("Brick", Balance.BrickAgainstShot, PlateKind.Reactive, Sides(new(0, 0.055f, 0), new(0.33f, 0.11f, 0.27f)))
        },
        new("skirt", new DIYItemData { hp = 20 }, nameof(DIYItemReference), _shapes.Box(new(0, 0, 0), new(0.012f, 0.6f, 1.2f), 0.002f, Surface.Paint, own: true))
        {
            Plate = new HitBoxMesh("Skirt", 10, PlateKind.Spaced, [Side(new(0, 0, 0), new(0, 0.6f, 1.2f))])
        }
    ];

    /// <summary>
    /// The shape of a module is both shown and made into its hidden mesh for hits. The rack states
    /// its size twice, for the layers and in its RackFile, and is raised by 0.2, half its height;
    /// keep these three in step.
    /// </summary>
    private Item[] Modules()
    {
        return
        [
            Inner("engine", new InnerModule("Engine", "", 120, Block(new(0.9f, 0.6f, 1.1f)))),
            Inner("transmission", new InnerModule("Transmission", "", 80, Block(new(1.1f, 0.4f, 0.4f)))),
            Inner("fuel", new InnerModule("OilTank", "", 50, Block(new(0.4f, 0.5f, 0.8f)))),
            Inner("rack", new InnerModule("AmmoShell", "", 50, RackLayers.Build(_shapes, new Vector3(0.7f, 0.4f, 0.8f))
                .Transformed(Matrices.At(0, 0.2f, 0)), Rack: new RackFile(Vector3.Zero, new Vector3(0.7f, 0.4f, 0.8f), Rounds: 20))),
            Inner("crewman", new InnerModule("Crew", "Gunner", 18, Crewman.Seated(_shapes)))
        ];

        // Raises the box by half its height so that it stands on the origin: the engine, 0.6 high,
        // reaches from 0 to 0.6.
        ChartMesh Block(Vector3 size) => _shapes.Box(new(0, size.Y / 2, 0), size, 0.02f, Surface.Steel, own: true);
        Item Inner(string id, InnerModule module) => new(id, new DIYItemData { isModulePart = true, hp = 0 }, nameof(DIYItemReference), module.Shape) { Module = module };
    }

    private Item[] Weapons()
    {
        ChartMesh machineGun = new FittingShapes(_shapes).Standing(new FittingFile { Kind = "roofGun", Size = [1.2f] })!;
        ChartMesh cannon = _shapes.Box(new(0, 0.2f, -0.15f), new(0.24f, 0.26f, 0.7f), 0.02f, Surface.Paint, own: true);
        // Pairs of distance along the barrel and radius; a radius of 0 at both ends closes it. The
        // barrel is 1.62 long and starts at 0.15, so it ends at 1.77, and the muzzle given below
        // lies 0.01 in front of that.
        cannon.Add(_shapes.Revolve([(0, 0), (0, 0.045f), (0.5f, 0.045f), (0.52f, 0.026f), (1.5f, 0.024f), (1.5f, 0.038f), (1.62f, 0.038f),
            (1.62f, 0)], 12, Surface.Steel), Matrices.At(0, 0.2f, 0.15f));
        cannon.Add(_shapes.Box(new(0, 0.04f, -0.1f), new(0.14f, 0.1f, 0.3f), 0.01f, Surface.Steel));
        return
        [
            Gun("machinegun", machineGun, "7.62mm-belt", new Vector3(0, 0.45f, 0.9f), static record =>
            {
                record.isEnableSeparateFireButton = true;
                record.separateFireShortKeyType = ESeparateFireShortKeyType.F5;
            }),
            Gun("autocannon", cannon, "30mm-chain", new Vector3(0, 0.2f, 1.78f), static record =>
            {
                record.fireState = FireState.Advance;
                record.advanceFireClass = new TankFireParameter.AdvanceFireClass { MaxSmallAmmo = 20, SmallReloadTime = 0.25f, LargeReloadTime = 9 };
                record.AmmoCount = 300;
            })
        ];

        // The folder of guns must hold the given type. Its values are read first and the change is
        // applied last, so what the change sets wins.
        Item Gun(string id, ChartMesh shape, string type, Vector3 muzzle, Action<TankFireParameter> change)
        {
            TankFireParameter record = new GunRecords(new GunFolder(guns).Read(type), type).Make(shells: 0);
            change(record);
            return new Item(id, new DIYGunData { TFParameter = record, hp = 30, isModuleReady = true }, nameof(DIYGunReference), shape) { Muzzle = muzzle };
        }
    }

    private Item[] Others()
    {
        var fittings = new FittingShapes(_shapes);
        // Revolve draws along Z, and the turn stands the charge upright, 0.5 high. Item.Build puts
        // the explosion point at 0.3, inside it.
        ChartMesh charge = _shapes.Revolve([(0, 0), (0, 0.22f), (0.5f, 0.22f), (0.5f, 0)], 14, Surface.Steel, own: true).Transformed(Matrices.TurnX(-90));
        ChartMesh lever = _shapes.Box(new(0, 0.12f, 0), new(0.3f, 0.24f, 0.2f), 0.01f, Surface.Paint, own: true);
        lever.Add(_shapes.Tube([new(0, 0.24f, 0), new(0, 0.4f, 0.06f)], 0.015f, 6, Surface.Steel));
        return
        [
            new("sight", new DIYSightData { hasThermal = true, viewRange = 450, hp = 20, isModuleReady = true }, nameof(DIYItemReference),
                fittings.Standing(new FittingFile { Kind = "sight", Size = [0.34f, 0.28f, 0.4f] })!),
            new("radar", new DIYRotatorData { rotateSpeed = 90, hp = 20, isModuleReady = true }, nameof(DIYItemReference),
                fittings.Dish(new FittingFile { Kind = "dish", Size = [1.4f, 0.5f, 0.4f] })),
            new("laying", new DIYTurretActionData { isModulePart = true, hp = 0 }, nameof(DIYItemReference), lever),
            new("charge", new DIYSelfExplosionData
            {
                hp = 0,
                isModuleReady = true,
                explosionParam = new VehicleSelfExplosionParameter { explosionData = GunRecords.Charge(30_000), canTriggerOnExplode = true }
            }, nameof(DIYSelfExplosionReference), charge),
            Trailer()
        ];
    }

    /// <summary>
    /// Two wheels under a box. Its origin is on the ground below the hitch. Legs before and behind the axle let it stand when it is dropped.
    /// </summary>
    private Item Trailer()
    {
        // Heights count from the ground, Z from the hitch. The box reaches from 0.62 to 1.22 in
        // height and from -2.8 to -0.8 in Z. The legs end at 0.15, so they clear the ground while
        // the trailer is level on its wheels.
        const float middle = -1.8f, axle = -1.95f, floor = 0.62f, foot = 0.15f;
        float[] legs = [-0.6f, -2.7f];
        ChartMesh body = _shapes.Box(new(0, floor + 0.3f, middle), new(1.5f, 0.6f, 2), 0.03f, Surface.Paint, own: true);
        body.Add(_shapes.Box(new(0, floor - 0.05f, middle), new(0.9f, 0.1f, 2.1f)));
        // This bar and the next meet at (0, 0.55, 0), where Item.Build puts the Hitch node. Move
        // them together.
        body.Add(_shapes.Tube([new(-0.4f, floor - 0.05f, middle + 1), new(0, 0.55f, 0)], 0.04f, 6, Surface.Steel));
        body.Add(_shapes.Tube([new(0.4f, floor - 0.05f, middle + 1), new(0, 0.55f, 0)], 0.04f, 6, Surface.Steel));
        foreach (float leg in legs)
            body.Add(_shapes.Tube([new(0, floor, leg), new(0, foot, leg)], 0.035f, 6, Surface.Steel));
        body.Add(_shapes.Tube([new(-0.8f, TyreRadius, axle), new(0.8f, TyreRadius, axle)], 0.05f, 6, Surface.Steel));
        // The slot lies on top of the box, at 0.62 + 0.6 = 1.22. The names of the wheels must
        // match the nodes that Item.Wheel creates, left one first as in WheelPlaces.
        return new Item("trailer", new DIYTrailerData
        {
            hp = 60,
            isModuleReady = true,
            trailerParmeter = new TrailerParameter { mass = 1500, angularYLimit = 60, angularZLimit = 60, lowAngularXLimit = -80, highAngularXLimit = 80 },
            slotInfos = [new DIYSlotInfo { position = new Vector3(0, floor + 0.6f, middle) }],
            trailerWheelConfigList = [new TrailerWheelConfig { visualWheel = "LeftTyre" }, new TrailerWheelConfig { visualWheel = "RightTyre" }]
        }, nameof(DIYTrailerReference), body)
        {
            // In Bodies the box must stay first, since Item.Build lists the later ones as legs.
            // The collider of a leg spans foot to floor: its middle is at 0.385 and its height is
            // 0.47.
            Plate = new HitBoxMesh("Trailer", 5, PlateKind.Simple, Sides(new(0, floor + 0.3f, middle), new(1.52f, 0.62f, 2.02f))),
            Bodies = [ConvexBody.Box(new(0, floor + 0.3f, middle), new(1.5f, 0.6f, 2)),
                .. legs.Select(static leg => ConvexBody.Box(new(0, (foot + floor) / 2, leg), new(0.1f, floor - foot, 0.1f)))],
            Wheels = TyreShapes.Wheel(_shapes, TyreRadius, TyreWidth),
            WheelPlaces = [new(-0.8f, TyreRadius, axle), new(0.8f, TyreRadius, axle)]
        };
    }

    private static List<List<Vector3>> Sides(Vector3 middle, Vector3 size) => [.. ConvexBody.Box(middle, size).Faces()];

    /// <summary>A sheet that faces sideways.</summary>
    private static List<Vector3> Side(Vector3 middle, Vector3 size) =>
        [.. new Vector2[] { new(-1, -1), new(1, -1), new(1, 1), new(-1, 1) }.Select(corner => middle + new Vector3(0, corner.X * size.Y / 2, corner.Y * size.Z / 2))];

    /// <param name="Reference">The component that lists the parts of the model.</param>
    private sealed record Item(string Id, DIYBaseData Data, string Reference, ChartMesh Shape)
    {
        /// <summary>The name in the text key of the description. Many items share one.</summary>
        public string About => Data switch
        {
            DIYGunData => "weapon",
            DIYItemData { isModulePart: true } => "module",
            DIYItemData => Plate is null ? "fitting" : Id,
            _ => Id
        };

        /// <summary>
        /// Plate, Module and Muzzle are optional: where one is null, Build leaves its field out of
        /// the component. A plate also gives an item of plain DIYItemData a description of its own.
        /// </summary>
        public HitBoxMesh? Plate { get; init; }
        public InnerModule? Module { get; init; }
        public Vector3? Muzzle { get; init; }

        /// <summary>Colliders against the world, if the item has a mass of its own. The legs come after the body.</summary>
        public ConvexBody[] Bodies { get; init; } = [];
        /// <summary>
        /// One shape for both wheels. It must be set wherever WheelPlaces is not empty.
        /// </summary>
        public ChartMesh? Wheels { get; init; }
        /// <summary>
        /// Left place first, then the right one: Wheel names number 0 LeftTyre and any other
        /// RightTyre. Build creates wheels just for items that have Bodies.
        /// </summary>
        public Vector3[] WheelPlaces { get; init; } = [];

        /// <summary>
        /// What the atlas has to cover. The tyre counts once, as both wheels show the same shape.
        /// </summary>
        public IEnumerable<ChartMesh> Shapes => Wheels is null ? [Shape] : [Shape, Wheels];

        public ChartMesh Seen
        {
            get
            {
                var seen = new ChartMesh();
                seen.Add(Shape);
                foreach (Vector3 place in WheelPlaces)
                    seen.Add(Wheels!, WheelPose(place));
                return seen;
            }
        }

        /// <summary>
        /// Collects the fields step by step, with references to the nodes it adds, and at the end
        /// attaches them to the root as the component that Reference names.
        /// </summary>
        public void Build(PartModel model, Vector3 paint)
        {
            SceneNode root = model.Root, body = root.Add("Body", layer: SceneLayers.VehicleRig);
            model.Show(body, "shape", Shape);
            var fields = new JsonObject { ["paint"] = SceneNode.Vector(paint) };
            if (Bodies.Length > 0)
            {
                SceneNode[] solids = [.. Bodies.Select((_, number) => root.Add($"Solid{number}", layer: SceneLayers.VehicleRig))];
                foreach ((SceneNode node, ConvexBody solid) in solids.Zip(Bodies))
                    model.AddCollider(node, solid);
                fields["legs"] = ModelReferences.List(solids.Skip(1));
                root.With("RigidBody", new JsonObject { ["isKinematic"] = true, ["useGravity"] = false });
                fields["trailerRigd"] = "@:RigidBody";
                fields["attachPoint"] = root.Add("Hitch", new Vector3(0, 0.55f, 0)).Reference;
                fields["attachablePoint"] = root.Add("FurtherHitch", new Vector3(0, 0.55f, -3.1f)).Reference;
                fields["trailerWheelReferences"] = new JsonArray([.. WheelPlaces.Select((place, number) => (JsonNode)Wheel(model, place, number))]);
            }

            if (Plate is { } plate)
                fields["HitBoxs"] = new JsonArray(model
                    .AddHidden(root, plate.NodeName, SceneLayers.HitBoxLayer, MeshMaker.Make(plate.NodeName, plate.Pieces, Matrix4x4.Identity))
                    .With("HitBox", TankModel.ArmourOf(plate, Part.Hull)).Reference);
            if (Module is { } module)
            {
                Mesh mesh = TankModel.ModuleMesh(module, Matrix4x4.Identity);
                fields["InternalModules"] = new JsonArray(model.AddHidden(root, module.NodeName, SceneLayers.InternalHitBoxLayer, mesh)
                    .With("InternalModule", TankModel.ModuleOf(module, Part.Hull, mesh)).Reference);
            }

            if (Muzzle is { } muzzle)
            {
                fields["fireTransformList"] = new JsonArray(new JsonObject
                {
                    ["ffPoint"] = root.Add("FFPoint", muzzle).Reference,
                    ["fireEffectPoint"] = root.Add("EffectStart", muzzle).Reference,
                    ["fireDym"] = body.Reference
                });
            }

            if (Data is DIYSelfExplosionData)
                fields["explosionPoint"] = root.Add("ExplosionPoint", Vector3.UnitY * 0.3f).Reference;
            fields["slotTransforms"] = ModelReferences.List(Data.slotInfos.Select((slot, number) => root.Add($"Slot{number}", slot.position)));
            // Searches the tree that has been built so far, so it must come after the body and the
            // tyres are shown; a renderer added later would be missing from the list.
            fields["renderers"] = ModelReferences.List(root.Tree.Where(static node => node.Component("MeshRenderer")?["materials"] is not null));
            root.With(Reference, fields);
        }

        private JsonObject Wheel(PartModel model, Vector3 place, int number)
        {
            SceneNode seen = model.Root.Add(number == 0 ? "LeftTyre" : "RightTyre", place, SceneLayers.VehicleRig);
            // The turn sits on an inner node, so that LeftTyre and RightTyre have none themselves.
            // The angles must agree with WheelPose, which places the wheels in the icon.
            SceneNode shape = seen.Add(new SceneNode("Tyre") { Layer = SceneLayers.VehicleRig, Turn = new Vector3(0, number == 0 ? -90 : 90, 0) });
            model.Show(shape, $"tyre{number}", Wheels!);
            // The collider sits 0.1 above the place of the tyre because the spring rests at half
            // its travel: 0.5 of 0.2 is 0.1. At rest the wheel is thus 0.42 above the ground,
            // which is its radius.
            SceneNode collider = model.Root.Add("WheelCollider", place + Vector3.UnitY * 0.1f, layer: SceneLayers.Wheel).With("WheelCollider", new JsonObject
            {
                ["radius"] = TyreRadius,
                ["mass"] = 30,
                ["suspensionDistance"] = 0.2f,
                ["suspensionSpring"] = new JsonObject { ["spring"] = 90000, ["damper"] = 7000, ["targetPosition"] = 0.5f }
            });
            return new JsonObject { ["visualWheelGo"] = seen.Reference, ["wheelCollider"] = collider.Reference };
        }

        /// <summary>
        /// Turns first and moves second; the other way round, the place itself would swing about
        /// the origin. The side follows from the sign of X, while Wheel goes by number, so the left
        /// place needs a negative X.
        /// </summary>
        private static Matrix4x4 WheelPose(Vector3 place) => Matrices.TurnY(place.X < 0 ? -90 : 90) * Matrices.At(place);
    }
}
