/*
 * Builds the model of the Smuggler example in memory and returns it as GLB bytes. Write makes one
 * convex body and uses it three times: with fittings and baked paint as the visible mesh, joined
 * into sheets of armour, and as the collider. Its local Add sorts the meshes into groups under a
 * root node, and ToFile converts them to glTF. Normals, UVs and paint go to the visible mesh
 * alone.
 */
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using Material = SharpGLTF.Schema2.Material;
using Mesh = Vantrel.Engine.Mesh;

namespace Vantrel.ContentBuilder;

/// <summary>A model as players bring it from their own tools: a textured body whose nodes are named as plate, module or collider.</summary>
public static class ExampleModel
{
    private const int TextureSize = 512;

    /// <summary>
    /// The top of Side is at 0.6, the height at which Write sets the box and the hatch and
    /// ExampleDesigns the turret. Change them together.
    /// </summary>
    private static readonly BlockFile Body = new()
    {
        Name = "Body",
        Armour = new ArmourFile(60, 40, 30, 15, 15),
        Half = 1.5f,
        Lean = 18,
        LeanFrom = 0.25f,
        Side = [[-2.65f, 0.35f], [-2.5f, 0.1f], [2.35f, 0.1f], [1.2f, 0.6f], [-2.3f, 0.6f]]
    };

    public static byte[] Write()
    {
        ConvexBody body = ArmourBlocks.Build(Body);
        var shapes = new Shapes();
        var fittings = new FittingShapes(shapes);
        ChartMesh seen = shapes.Solid(body, 0.02f);
        seen.Add(fittings.Fixed(new FittingFile { Kind = "box", Size = [0.5f, 0.9f, 0.3f] })!.Transformed(Matrices.TurnX(-90)), Matrices.At(1, 0.6f, -1.4f));
        seen.Add(fittings.Fixed(new FittingFile { Kind = "hatch", Size = [0.3f] })!.Transformed(Matrices.TurnX(-90)), Matrices.At(-0.7f, 0.6f, 0.95f));
        // Must follow the last fitting: the atlas is baked from the charts that the mesh has now,
        // and UvOf serves the same mesh below.
        TextureAtlas atlas = TextureAtlas.Bake(TextureSize,
            new PaintShop(new PaintFile(new Vector3(0.16f, 0.13f, 0.075f), [new(0.05f, 0.06f, 0.03f), new(0.09f, 0.04f, 0.02f)], "bands")), seen);

        var file = ModelRoot.CreateModel();
        Material paint = file.CreateMaterial("paint");
        paint.InitializePBRMetallicRoughness();
        paint.FindChannel("BaseColor")!.Value.SetTexture(0, file.UseImage(new MemoryImage(atlas.ToColourFile())));
        // glTF takes a metallic factor of 1 where none is given, which would make the paint look
        // like bare metal.
        paint.FindChannel("MetallicRoughness")!.Value.SetFactor("MetallicFactor", 0);
        paint.FindChannel("MetallicRoughness")!.Value.SetFactor("RoughnessFactor", 0.75f);

        Node root = file.UseScene(0).CreateNode("Smuggler");
        Add("Visual", MeshMaker.Make("Body", seen, 0, atlas.UvOf, Matrix4x4.Identity)!);
        foreach (HitBoxMesh sheet in ArmourUnion.Join([body], []))
            Add("HitBox", MeshMaker.Make(sheet.NodeName, sheet.Pieces, Matrix4x4.Identity));
        Add("Module", Block("AmmoShell_60", new Vector3(0.6f, 0.3f, -0.9f), new Vector3(0.6f, 0.3f, 0.8f)));
        Add("Module", Block("Crew_80_0_Radioer", new Vector3(0.5f, 0.3f, 1), new Vector3(0.4f, 0.4f, 0.4f)));
        Add("Collider", MeshMaker.Make("Hull", body.Faces(), Matrix4x4.Identity));
        return [.. file.WriteGLB()];

        Mesh Block(string name, Vector3 at, Vector3 size) => MeshMaker.Make(name, ConvexBody.Box(at, size).Faces(), Matrix4x4.Identity);

        void Add(string role, Mesh mesh)
        {
            // The first mesh of a role creates its group and later ones find it by name, so both
            // modules end up under one Module node.
            Node group = root.VisualChildren.FirstOrDefault(child => child.Name == role) ?? root.CreateNode(role);
            group.CreateNode(mesh.Name).Mesh = ToFile(file, mesh, role == "Visual" ? paint : null);
        }
    }

    /// <summary>Converts the mesh to glTF, which is right-handed and has V = 0 at the top.</summary>
    private static SharpGLTF.Schema2.Mesh ToFile(ModelRoot file, Mesh mesh, Material? paint)
    {
        SharpGLTF.Schema2.Mesh written = file.CreateMesh(mesh.Name);
        MeshPrimitive piece = written.CreatePrimitive();
        piece.SetVertexAccessor("POSITION", Store([.. mesh.Positions.Select(static corner => corner * new Vector3(1, 1, -1))], AttributeFormat.Float3));
        if (paint is not null)
        {
            piece.SetVertexAccessor("NORMAL", Store([.. mesh.Normals.Select(static normal => normal * new Vector3(1, 1, -1))], AttributeFormat.Float3));
            piece.SetVertexAccessor("TEXCOORD_0", Store([.. mesh.Uv.Select(static place => place with { Y = 1 - place.Y })], AttributeFormat.Float2));
            piece.Material = paint;
        }

        // Negating Z mirrors the mesh, which would turn its triangles inside out. Swapping the
        // last two corners undoes that: 0, 1, 2 becomes 0, 2, 1. The indices must come in threes.
        uint[] indices = [.. mesh.Indices.Chunk(3).SelectMany(static three => (uint[])[(uint)three[0], (uint)three[2], (uint)three[1]])];
        Accessor order = file.CreateAccessor();
        order.SetIndexData(file.UseBufferView(MemoryMarshal.AsBytes(indices.AsSpan()).ToArray()), 0, indices.Length, IndexEncodingType.UNSIGNED_INT);
        piece.SetIndexAccessor(order);
        return written;

        // Copies the raw memory of the values, so the format must describe T exactly: a Vector3 is
        // three floats, hence Float3.
        Accessor Store<T>(T[] values, AttributeFormat format) where T : unmanaged
        {
            Accessor accessor = file.CreateAccessor();
            accessor.SetVertexData(file.UseBufferView(MemoryMarshal.AsBytes(values.AsSpan()).ToArray()), 0, values.Length, format);
            return accessor;
        }
    }
}
