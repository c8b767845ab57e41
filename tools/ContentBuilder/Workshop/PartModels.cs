/*
 * Packs a hull, a turret and a gun, each as a bundle of its own, from the node tree of one
 * vehicle. PackHull, PackTurret and PackGun each move their nodes from a new PartTree to a new
 * root, collect the fields of the part's reference component and leave the rest to Pack. Nodes
 * have to be taken before RewriteReferences runs, and Pack comes last. Slot 0 of the hull takes
 * the turret, whose slots take the guns, and a Cover closes each opening until its part is fitted.
 * A vehicle without a turret, a casemate, takes the same path with a seat on its roof.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Cuts the model of a vehicle into hull, turret and gun. Hull and turret have slots for other parts.</summary>
public sealed class PartModels(Tank tank, JsonObject model, string modelBundle)
{
    private const string Turret = "TurretSceneNode", Gun = Turret + "/GunSceneNode", Barrel = Gun + "/GunDymSceneNode";

    /// <summary>Points of the hull that keep their names in the part.</summary>
    private static readonly string[] HullPoints = ["EngineSmoke", "EngineSound", "BotPoint", "VehicleDynamics", "CenterOfGravity", "LeftTrack", "RightTrack", "TrackLink"];

    /// <summary>
    /// Like HullPoints, these are fields of the model's reference component. PackHull copies those
    /// that the model has and skips the others.
    /// </summary>
    private static readonly string[] HullLists =
    [
        "RightUpperWheels", "LeftUpperWheels", "RightWheels", "LeftWheels", "engineSmokePoints", "botPoints",
        "propellerPoints", "drowningCheckPoints", "autoEnterShipControllerPoints", "passiveWaterInteractPoints", "buoyancyComponentList",
        "mechLegEndPointList", "mechFireBursts"
    ];

    /// <summary>Components on the root of a walker's model that let it walk.</summary>
    private static readonly string[] Legs = [nameof(Animator), nameof(CharacterController), nameof(MechAnimatorController)];

    /// <summary>Distance from a casemate's gun back to the turret on its roof.</summary>
    private const float BehindGun = 1.3f;

    /// <summary>Slots on a hull: the turret's, then the deck behind it and both sides before it.</summary>
    public Vector3[] HullSlots { get; } = [SeatOf(tank), .. DeckSlots(tank)];

    /// <summary>Slots for guns in the turret. A casemate can have several, which are laid together.</summary>
    public Vector3[] GunSlots => [.. Guns.Select(gun => gun.Trunnion - SeatOf(tank))];

    /// <summary>
    /// With a turret, only the main gun counts. A casemate gives all mounts that sit directly on
    /// the hull and have no turret of their own. The order matters: it numbers the turret's gun
    /// slots and their covers.
    /// </summary>
    private Mount[] Guns => tank.File.Turret is null ? [.. tank.Mounts.Where(static mount => mount is { Carrier: null, File.Turret: null })] : [tank.Main];

    public byte[] PackHull(string turretGuid)
    {
        PartTree tree = new(model, modelBundle);
        var root = new SceneNode("hull") { Layer = SceneLayers.VehicleRig };
        // Everything at the top of the model goes to the hull, except what PackTurret and PackGun
        // take. The names are copied to an array first, so that the loop doesn't depend on a tree
        // from which it takes nodes.
        foreach (string top in tree.Tops.Where(static top => !top.StartsWith(Turret) && top is not ("CameraHeight" or "MainCameraGunner")).ToArray())
            tree.TakeFrom(Vector3.Zero, root, top);
        tree.RewriteReferences(root);

        JsonObject parts = tree.Component(nameof(VehicleComponentsReferenceManager));
        var fields = new JsonObject { ["MainBody"] = "@MainBody" };
        // Renamed turns references to nodes of the model into references to nodes of the part, so
        // it is used only after the nodes have moved.
        foreach (string point in HullPoints.Concat(HullLists).Where(parts.ContainsKey))
            fields[point] = tree.Renamed(parts[point]);
        if (WheelTemplate.For(tank.File) is { } wheel)
        {
            // An inactive node that only holds the wheel's settings for the field wheelCollider to
            // refer to.
            var holder = new SceneNode("TankWheelCollider") { IsActive = false };
            JsonObject collider = (JsonObject)wheel.Component("WheelCollider")!.DeepClone();
            // With gets the component's type as its first argument, so the copied type entry is
            // dropped. The same is done for the other copied components below.
            collider.Remove("$type");
            fields["wheelCollider"] = root.Add(holder.With("WheelCollider", collider)).Reference;
        }

        // The slots of a walker are on its main body, which sways as it walks, so that other parts sway too.
        SceneNode deck = root;
        if (tank.File.Legs is not null)
        {
            // A walker's model must have a MainBody at its top, or First throws.
            deck = root.Children.First(static node => node.Name == "MainBody");
            foreach (string part in Legs)
            {
                JsonObject component = (JsonObject)tree.Renamed(tree.Component(part))!;
                component.Remove("$type");
                root.With(part, component);
            }

            fields["mechAnimatorController"] = $"@:{nameof(MechAnimatorController)}";
        }

        // The number in a node's name is the index in HullSlots: 0 for the turret, 1 for the deck
        // behind it, 2 and 3 for the sides.
        SceneNode[] slots = [.. HullSlots.Select((at, number) => deck.Add($"Slot{number}", at))];

        // Further guns are left out, and their openings stay closed.
        Cover[] covers = [.. tank.Mounts.Where(static mount => mount.Carrier is null && OpeningOf(mount) is not null)
            .Select(mount => new Cover(tank.Hull, OpeningOf(mount)!, Guns.Contains(mount) ? turretGuid : "", 0, EArmorPart.Hull, Vector3.Zero))];
        return Pack(tree, root, nameof(DIYHullReference), fields, slots, covers);
    }

    public byte[] PackTurret(string gunGuid)
    {
        PartTree tree = new(model, modelBundle);
        Mount[] guns = Guns;
        // The guns of a casemate elevate about the mean of their trunnions: with guns at X -0.4
        // and 0.4 the pivot is at 0, and the slots lie 0.4 to either side. There must be at least
        // one gun, since the sum is divided by their number.
        Vector3 trunnion = guns.Aggregate(Vector3.Zero, static (sum, gun) => sum + gun.Trunnion) / guns.Length;
        Vector3 seat = SeatOf(tank), ring = tank.File.Turret is null ? trunnion : tank.Main.Ring;
        var root = new SceneNode("turret") { Layer = SceneLayers.VehicleRig };

        // In a casemate only the guns turn.
        SceneNode turning = tank.File.Turret is null ? root.Add("TurretSceneNode", ring - seat, SceneLayers.VehicleRig) : root;
        // The first argument is the place in the vehicle that becomes the new parent's origin: the
        // ring for what turns, the seat for the cameras on the root. It has to match the parent's
        // own position, or the nodes shift.
        tree.TakeFrom(ring, turning, Turret + "/Turret");
        tree.TakeFrom(seat, root, "CameraHeight");
        tree.TakeFrom(seat, root, "MainCameraGunner");
        tree.RewriteReferences(root);

        // The cradle elevates with the guns that hang on it.
        SceneNode cradle = turning.Add("GunSceneNode", trunnion - ring, SceneLayers.VehicleRig);
        var fields = new JsonObject
        {
            ["MainCameraFollowTarget"] = "@CameraHeight/MainCameraFollowTarget",
            ["MainCameraGunner"] = "@MainCameraGunner",
            ["turretTransform"] = turning.Reference,
            ["gunTransform"] = cradle.Reference
        };
        (Section section, EArmorPart part) = tank.File.Turret is null ? (tank.Hull, EArmorPart.Hull) : (tank.Main.Turret, EArmorPart.Turret);
        SceneNode[] slots = [.. guns.Select((gun, number) => cradle.Add($"Slot{number}", gun.Trunnion - trunnion))];
        // Guns are numbered before those without a port are dropped, so a cover keeps the number
        // of its slot: if gun 0 is external, the cover for gun 1 still names slot 1.
        Cover[] covers = [.. guns.Index().Where(static gun => PortOf(gun.Item) is not null).Select(gun => new Cover(section, PortOf(gun.Item)!, gunGuid, gun.Index, part, seat))];
        return Pack(tree, root, nameof(DIYTurretReference), fields, slots, covers);
    }

    public byte[] PackGun()
    {
        PartTree tree = new(model, modelBundle);
        var root = new SceneNode("gun") { Layer = SceneLayers.VehicleRig };
        tree.Take(root, Gun, Vector3.Zero);
        tree.RewriteReferences(root);

        SceneNode barrel = root.Tree.First(static node => node.Name == "GunDymSceneNode");
        // Kept as an array, because nodes are added to the barrel below while the muzzles are gone
        // through.
        SceneNode[] muzzles = [.. barrel.Children.Where(static node => node.Name is "FFPoint" or "Muzzle")];

        // The player can move muzzle and flash separately.
        SceneNode flash = barrel.Children.First(static node => node.Name == "EffectStart");
        var fields = new JsonObject
        {
            ["FireForceFeedbackPoint"] = root.Add("FireForceFeedbackPoint").Reference,
            ["fireTransformList"] = new JsonArray([.. muzzles.Select(muzzle => (JsonNode)new JsonObject
            {
                // The model's own flash belongs to FFPoint. Each further muzzle gets a new
                // EffectStart at its own position, so no two muzzles share a flash. All of them
                // recoil with the same barrel.
                ["ffPoint"] = muzzle.Reference,
                ["fireEffectPoint"] = (muzzle.Name == "FFPoint" ? flash : barrel.Add("EffectStart", muzzle.Position)).Reference,
                ["fireDym"] = barrel.Reference
            })])
        };
        return Pack(tree, root, nameof(DIYGunReference), fields, [], []);
    }

    /// <summary>
    /// Completes the fields that all three kinds of part share and writes the bundle. Only the node
    /// tree and the meshes of covers are added to it; the model's bundle is named as the one it
    /// refers to.
    /// </summary>
    private byte[] Pack(PartTree tree, SceneNode root, string reference, JsonObject fields, SceneNode[] slots, IReadOnlyList<Cover> covers)
    {
        const string file = "part.node.json";
        var bundle = new BundleBuilder(file, modelBundle);
        JsonObject parts = tree.Component(nameof(VehicleComponentsReferenceManager));
        fields["renderers"] = tree.Renamed(parts["renderers"]);
        fields["attachments"] = tree.Renamed(parts["attachments"]);
        fields["textureRefs"] = tree.Renamed(parts["textureRefs"]);
        fields["slotTransforms"] = ModelReferences.List(slots);

        // The vehicle's guns have other names in a design, where the modules are connected anew.
        SceneNode[] nodes = [.. root.Tree];
        foreach (SceneNode module in nodes)
            module.Component(nameof(InternalModule))?.Remove("connectedModuleGuids");
        var plates = nodes.Where(static node => node.Component(nameof(HitBox)) is not null).ToList();
        var lids = new List<SceneNode>();
        foreach (Cover cover in covers)
            cover.AddTo(root, bundle, lids);
        plates.AddRange(lids);
        if (lids.Count > 0)
            fields["slotCovers"] = ModelReferences.List(lids);

        fields["HitBoxs"] = ModelReferences.List(plates);
        fields["InternalModules"] = ModelReferences.List(nodes.Where(static node => node.Component(nameof(InternalModule)) is not null));
        JsonObject levels = (JsonObject)tree.Renamed(tree.Component(nameof(LodGroup)))!;
        levels.Remove("$type");
        root.With(nameof(LodGroup), levels).With(reference, fields);
        // The tree is written last, since covers, levels of detail and the reference component are
        // still added to the root above.
        bundle.Add(file, root.ToJson());
        return bundle.ToBytes();
    }

    /// <summary>The opening that a gun or its turret needs in the hull.</summary>
    private static ConvexBody? OpeningOf(Mount mount) => mount.RingBody ?? PortOf(mount);

    private static ConvexBody? PortOf(Mount mount) => mount.File.Gun.External ? null : mount.Gun.Bodies[0].Shrunk(TankBuilder.PortMargin);

    /// <summary>Position of a turret: on its ring, or on the roof of a casemate.</summary>
    public static Vector3 SeatOf(Tank tank) => tank.File.Turret is null ? OnDeck(tank, new Vector3(0, 0, tank.Main.Ring.Z - BehindGun)) : tank.Main.Ring;

    /// <summary>Slots on top of the hull.</summary>
    private static IEnumerable<Vector3> DeckSlots(Tank tank)
    {
        Bounds hull = Tank.Around(tank.Hull.Bodies);
        float ring = SeatOf(tank).Z, radius = tank.File.Turret?.Ring.Z ?? 0.8f, side = hull.Extents.X * 0.62f;
        // Keeps the slots clear of the turret but on the hull. With the ring at Z 0, a radius of 1
        // and a hull from -3 to 3, they lie at -1.9 and 0.6. With the ring at -1.5, the rear slot
        // would be at -3.4 and is held at -2.6.
        float behind = Math.Max(hull.Min.Z + 0.4f, ring - radius - 0.9f), before = Math.Min(hull.Max.Z - 0.5f, ring + radius * 0.6f);
        foreach (Vector3 through in new[] { new Vector3(0, 0, behind), new Vector3(side, 0, before), new Vector3(-side, 0, before) })
            yield return OnDeck(tank, through);
    }

    /// <summary>
    /// The height of the given point doesn't count in the result: it comes from the hull that is
    /// met or, where none is met, from the main gun's ring.
    /// </summary>
    private static Vector3 OnDeck(Tank tank, Vector3 through) => Outfitter.Meet(tank.Hull.Bodies, through, -Vector3.UnitY)?.Point ?? through with { Y = tank.Main.Ring.Y };

    /// <summary>Closes an opening of the armour as long as the part that fills it is missing.</summary>
    private sealed record Cover(Section Section, ConvexBody Opening, string Fitting, int Slot, EArmorPart Part, Vector3 Origin)
    {
        /// <summary>
        /// Cuts the opening's outline out of each sheet of armour and adds one lid for each sheet
        /// that it touches. An opening across sheets of 80 and 30 gives Cover_80 and Cover_30, both
        /// with the same GUID and slot.
        /// </summary>
        public void AddTo(SceneNode root, BundleBuilder bundle, List<SceneNode> lids)
        {
            foreach (HitBoxMesh sheet in ArmourUnion.Join(Section.Bodies, []))
            {
                List<List<Vector3>> pieces = [.. sheet.Pieces.Select(Within).Where(static piece => piece.Count > 2)];
                if (pieces.Count == 0)
                    continue;

                // The list of lids is shared by all covers of a part, so its count gives each mesh
                // a name of its own in the bundle. The shift by -Origin takes the mesh from the
                // vehicle's coordinates to those of the part's root.
                Mesh mesh = MeshMaker.Make($"cover{lids.Count}", pieces, Matrices.At(-Origin));
                JsonObject shape = bundle.Add($"{mesh.Name}.glb", mesh);
                lids.Add(root.Add($"Cover_{sheet.Thickness:0}", layer: SceneLayers.HitBoxLayer)
                    .With(nameof(MeshCollider), new JsonObject { ["mesh"] = shape })
                    .With(nameof(MeshRenderer), new JsonObject { ["mesh"] = shape.DeepClone() })
                    .With(nameof(HitBox), new JsonObject { ["armorPart"] = (int)Part, ["Armor"] = (int)Round(sheet.Thickness) })
                    .With(nameof(DIYSlotCover), new JsonObject { ["fittingItemGuid"] = Fitting, ["slot"] = Slot }));
            }
        }

        /// <summary>
        /// Clips a polygon by one wall of the opening after another and keeps the inner side. Once
        /// two points or fewer are left, nothing lies inside and the other walls are skipped; AddTo
        /// drops such remains.
        /// </summary>
        private List<Vector3> Within(List<Vector3> piece)
        {
            foreach (Plate wall in Opening.Plates)
                piece = piece.Count > 2 ? Polygons.Split(piece, wall.Plane).Below : piece;
            return piece;
        }
    }
}
