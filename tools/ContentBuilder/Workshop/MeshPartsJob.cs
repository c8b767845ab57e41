/*
 * Writes four tiling materials, a model bundle for each of six parts, and last a single list with
 * the records of all six. Body, Deformable and Holder each build a node tree, fill in a record
 * through Described, hand both to WriteModel and return the record for the list. A body carries
 * its shape as positions and faces, a deformable part as a mesh with groups of vertices that
 * controls move, and the holder has only an empty node. Described has to run before WriteModel,
 * which takes the output path from the record.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the parts whose shape is the player's own: bodies to model, a plate and a box with controls, and one for a model from a file.</summary>
/// <param name="donor">The vehicle whose paint the parts have.</param>
public sealed class MeshPartsJob(string donor) : ContentJob
{
    /// <summary>GUIDs by which designs refer to the parts. They must never change.</summary>
    public const string Cube = "b3a7e2d1-50c4-4f7a-8e36-1d9c42f80a61", Wedge = "4c90f1b8-7e2d-4a53-9b1f-c06d3a8e5f72", Cylinder = "d27b6a05-1f9e-4c38-a7d4-58e0b9c31f83",
        Plate = "91e5c3f7-a2b6-4d08-8f5c-27a4d0e6b194", Box = "6f18d4a9-c375-4be2-90a6-e3b7f25c8da5", Model = "2a84b7ce-e91d-4f60-b5c3-7f06a1d8e9b6";

    /// <summary>The materials of modelled bodies. Only the first takes camouflage.</summary>
    private static readonly (string Id, Surface Surface)[] Materials = [("mesh-paint", Surface.Paint), ("mesh-steel", Surface.Steel),
        ("mesh-rubber", Surface.Rubber), ("mesh-canvas", Surface.Canvas)];

    /// <summary>Slot for other parts: above a body's origin, at the height of its top. The origin is the middle of the bottom face.</summary>
    private static readonly Vector3 Top = Vector3.UnitY;

    public override string Name => "vehicles/mesh-parts";
    public override int Version => 4;
    public override IReadOnlyList<string> Inputs => [donor];
    public override float TypicalSeconds => 5;

    /// <summary>
    /// Goes through SourceFile.Read at each use. Number and pattern are removed, so that materials,
    /// nodes and icons get the donor's paint without its markings.
    /// </summary>
    private PaintFile Paint => SourceFile.Read<VehicleFile>(donor).Paint with { Number = null, Pattern = null };

    public override void Build(JobOutput output)
    {
        // The texture's side follows the output's quality but stops at 1024 texels.
        foreach ((string id, Surface surface) in Materials)
            output.Write($"BuiltInRes/vehicles/{id}.{DIYPlyformData.MaterialABExtension}", Material(surface, Math.Min(output.Quality, 1024)));

        // Outlines lie in X and Z and all run the same way round, from -X, -Z to -X, +Z and on
        // towards +X. A new outline should keep that direction, because it decides which side of
        // the faces is outside.
        Vector2[] square = [new(-0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, 0.5f), new(0.5f, -0.5f)];
        // Sine comes first so that the circle runs the same way as the square: step 0 is (0, 0.5)
        // and step 6 of 24 is (0.5, 0). The diameter is 1, like the square's side.
        Vector2[] round = [.. Enumerable.Range(0, 24).Select(static i => new Vector2(Sin(i * Tau / 24), Cos(i * Tau / 24)) * 0.5f)];
        DIYBaseData[] parts =
        [
            Body("cube", Cube, PolyMesh.Prism(square, 1)),
            Body("wedge", Wedge, WedgeShape()),
            Body("cylinder", Cylinder, PolyMesh.Prism(round, 1)),
            Deformable("plate", Plate, new Vector3(1, 0.6f, 0.04f), armour: 60),
            Deformable("box", Box, new Vector3(0.8f, 0.5f, 0.5f), armour: 10),
            Holder(Model)
        ];

        const string main = "mesh-parts.json";
        var bundle = new BundleBuilder(main);
        // Embed gets the bundle as well as the records, so it runs before ToBytes. The list is
        // then added under the name that the builder was given as its main file.
        JsonNode list = RecordBundle.Embed<RecordAsset>(new DIYDataBuildAssemble { buildGuid = "tarnhold.mesh-parts", buildMap = [.. parts] }, bundle);
        bundle.Add(main, (JsonObject)list);
        output.Write("BuiltInRes/vehicles/mesh-parts.diyassemble", bundle.ToBytes());

        DIYPlyformData Body(string id, string guid, PolyMesh shape)
        {
            // Prisms are centred on their origin. Raising them by half their height of 1 puts the
            // bottom at 0 and the top at 1, where Top expects it.
            shape.SetPositions([.. shape.Positions.Select(static corner => corner + Vector3.UnitY / 2)]);
            shape.Weld();
            // Faces refer to positions by index, so both are read only after Weld, which may
            // renumber them.
            var faces = new JsonArray([.. shape.Faces.Select(static face => (JsonNode)new JsonObject
            {
                ["indexes"] = new JsonArray([.. face.Indexes.Select(static index => (JsonNode)index)]),
                ["smoothingGroup"] = face.SmoothingGroup
            })]);
            SceneNode root = new SceneNode(id) { Layer = SceneLayers.VehicleRig };
            SceneNode top = root.Add("Slot0", Top);
            // The renderer gets a material but no mesh: the shape is in the PlyformMesh component,
            // as positions and faces.
            root.With("MeshRenderer", MaterialOf(Materials[0].Id))
                .With(nameof(PlyformMesh), new JsonObject { ["positions"] = new JsonArray([.. shape.Positions.Select(SceneNode.Vector)]), ["faces"] = faces })
                .With(nameof(DIYPlyformReference), new JsonObject
                {
                    ["plyformMesh"] = $"@:{nameof(PlyformMesh)}",
                    ["paint"] = SceneNode.Vector(Paint.Base),
                    ["renderers"] = new JsonArray("@:MeshRenderer"),
                    ["slotTransforms"] = new JsonArray(top.Reference)
                });
            // The slot's position appears twice, here and as the node Slot0. Both use Top and must
            // stay equal, or a part would be placed differently from where the model shows its
            // slot.
            var part = Described(new DIYPlyformData
            {
                slotInfos = [new DIYSlotInfo { position = Top }],
                materialPresets = [.. Materials.Select(static material => new AssetProp { assetGUID = material.Id })]
            }, id, guid, Seen(shape));
            WriteModel(part, root, new BundleBuilder("model.node.json", Materials[0].Id + ".mat"));
            return part;
        }

        DIYProceduralMeshData Deformable(string id, string guid, Vector3 size, int armour)
        {
            // Unlike a body, this shape stays centred on its origin, which the taper relies on:
            // its upper corners are those with Y above 0.
            Mesh mesh = new PolySurface(BoxShape(size)).ToMesh();
            mesh.Name = id;
            // A mesh can repeat a corner for each face that meets there. Vertices with exactly
            // equal positions become one point that lists all their indexes, so a control moves
            // them together and no seam opens.
            MeshPair[] points = [.. mesh.Positions.Index().GroupBy(static corner => corner.Item).Select(static point => new MeshPair
            {
                localPos = point.Key,
                verts = [.. point.Select(static corner => corner.Index)]
            })];
            var part = Described(new DIYProceduralMeshData
            {
                meshPairs = points,
                armor = armour,
                meshControlPairs =
                [
                    Control("meshWidth", ControlAxis.X, static _ => true), Control("meshHeight", ControlAxis.Y, static _ => true),
                    Control("meshDepth", ControlAxis.Z, static _ => true),

                    // Widens the top, or narrows it.
                    Control("meshTaper", ControlAxis.Pivot, static point => point.Y > 0)
                ]
            }, id, guid, Seen(BoxShape(size)));

            var bundle = new BundleBuilder("model.node.json", Materials[0].Id + ".mat");
            JsonObject renderer = MaterialOf(Materials[0].Id);
            renderer["mesh"] = bundle.Add("mesh.glb", mesh);
            SceneNode root = new SceneNode(id) { Layer = SceneLayers.VehicleRig }.With("MeshRenderer", renderer)
                .With(nameof(DIYBaseReference), new JsonObject { ["paint"] = SceneNode.Vector(Paint.Base), ["renderers"] = new JsonArray("@:MeshRenderer") });
            WriteModel(part, root, bundle);
            return part;

            // Indexes count in points, the same array that meshPairs holds, so neither may be
            // reordered alone. The pivot is the middle of the top face: for the plate, 0.6 high,
            // it lies at Y 0.3.
            MeshControlPair Control(string name, ControlAxis axis, Func<Vector3, bool> moves) => new()
            {
                displayName = name,
                axis = axis,
                pivotLocalPos = new Vector3(0, size.Y / 2, 0),
                controlMeshPairIndex = [.. points.Index().Where(point => moves(point.Item.localPos)).Select(static point => point.Index)]
            };
        }

        DIYThirdPartyData Holder(string guid)
        {
            var root = new SceneNode("model") { Layer = SceneLayers.VehicleRig };
            SceneNode holder = root.Add("Model", layer: SceneLayers.VehicleRig);
            root.With(nameof(DIYThirdPartyReference), new JsonObject { ["modelHolder"] = holder.Reference });
            // The crate is only drawn on the icon. The model itself has nothing but the empty node
            // that modelHolder refers to.
            ChartMesh crate = new Shapes().Box(Vector3.Zero, new Vector3(1, 0.8f, 0.8f), 0.02f, Surface.Wood, own: true);
            var part = Described(new DIYThirdPartyData(), "model", guid, crate);
            WriteModel(part, root, new BundleBuilder("model.node.json"));
            return part;
        }

        // Sets what the six records have in common. The id also forms the text keys: "cube" needs
        // the texts part_cube and part_cube_about.
        T Described<T>(T part, string id, string guid, ChartMesh seen) where T : DIYBaseData
        {
            (part.Name, part.itemGUID) = ($"mesh-{id}", guid);
            (part.displayName, part.description) = (TextKey.Of($"part_{id}"), TextKey.Of($"part_{id}_about"));
            (part.isModuleReady, part.hp, part.icon) = (true, 50, PartPicture.Draw(id, seen, Paint));
            return part;
        }

        void WriteModel(DIYBaseData part, SceneNode root, BundleBuilder bundle)
        {
            bundle.Add("model.node.json", root.ToJson());
            output.Write($"BuiltInRes/vehicles/{part.ABLoadUri}", bundle.ToBytes());
        }
    }

    /// <summary>
    /// Makes a new object for each call, since a JSON node can have only one parent and Deformable
    /// adds its mesh to the result.
    /// </summary>
    private static JsonObject MaterialOf(string id) => new() { ["materials"] = new JsonArray(new JsonObject { ["$ref"] = $"{id}.mat" }) };

    /// <summary>A wedge whose slope faces forward.</summary>
    private static PolyMesh WedgeShape()
    {
        var lying = new PolyMesh();
        // The turn by 90 degrees about Z takes (x, y) to (-y, x), so the outline's X becomes
        // height. Its corners end up low at the back, low at the front and high at the back, and
        // the long side between the last two is the slope.
        lying.Add(PolyMesh.Prism([new(-0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, -0.5f)], 1), Matrix4x4.CreateRotationZ(PI / 2));
        return lying;
    }

    private static PolyMesh BoxShape(Vector3 size) =>
        PolyMesh.Prism([new(-size.X / 2, -size.Z / 2), new(-size.X / 2, size.Z / 2), new(size.X / 2, size.Z / 2), new(size.X / 2, -size.Z / 2)], size.Y);

    /// <summary>
    /// Rebuilds a shape for its icon as the space behind the planes of all its faces. This works
    /// only for convex shapes with flat faces, because one corner and the normal stand for the
    /// whole face.
    /// </summary>
    private static ChartMesh Seen(PolyMesh shape)
    {
        // The type needs its namespace here, because the constant Plate of this class hides it.
        ContentBuilder.Plate[] walls = [.. shape.Faces.Select(face => new ContentBuilder.Plate("", HalfSpace.Through(shape.Positions[face.Indexes[0]], shape.NormalOf(face)), 0))];
        return new Shapes().Solid(new ConvexBody(walls), 0.008f);
    }

    /// <summary>A material that tiles: beside each copy lies a mirror image.</summary>
    private byte[] Material(Surface surface, int size)
    {
        const float metres = 5;
        var shop = new PaintShop(Paint);
        var chart = new Chart(metres, metres, surface, At);
        var texels = new Texel[size * size];
        // Fills the whole array before anything is baked, since Slope reads neighbouring texels.
        // Each step writes only its own element, so the steps can run in parallel. The index
        // counts along rows: at size 1024, i = 1025 is column 1 of row 1.
        Parallel.For(0, texels.Length, i => texels[i] = shop.At(chart, At(i % size * metres / size, i / size * metres / size), 1));
        var bundle = new BundleBuilder("paint.mat.json");
        new MaterialMaker(bundle).Add("paint", bake => Picture.Of(size, size, (x, y) => bake(texels[y * size + x], Slope(x, y))), "vehiclelit", TextureWrap.Mirror);
        return bundle.ToBytes();

        // Samples lie high above the ground and far from edges, so that the material has no splashes, and only the wear of open faces.
        SurfaceSample At(float x, float y) => new(new Vector3(x, 3 + y * 0.3f, y), Vector3.UnitZ, 9);

        // Height difference to the next texel, divided by a texel's width of metres / size, with
        // the sign turned. At size 1024 a rise of 0.001 gives -0.001 * 1024 / 5, about -0.2. In
        // the last column or row the neighbour is the texel itself and the slope 0, which suits
        // the mirrored copy beside it.
        Vector2 Slope(int x, int y) => new Vector2(
            texels[y * size + Math.Min(x + 1, size - 1)].Height - texels[y * size + x].Height,
            texels[Math.Min(y + 1, size - 1) * size + x].Height - texels[y * size + x].Height) * (-size / metres);
    }
}
