/*
 * Checks GlbWriter and GlbReader in three ways: by a round trip, by opening the written file with
 * the SharpGLTF library, and by reading hand-made JSON with storage forms that other programs use.
 * A round trip alone would not show a mistake that writer and reader both make, such as a wrong
 * axis. Z points the other way in glTF, so positions, normals and the winding of triangles change
 * in both directions. SmallSoldier supplies the model, also to other test classes.
 */
using System.Numerics;
using SharpGLTF.Schema2;
using Vantrel.Engine;
using Xunit;
using AnimationClip = Vantrel.Engine.AnimationClip;
using Mesh = Vantrel.Engine.Mesh;

namespace Vantrel.Tests;

public sealed class GlbTests
{
    [Fact]
    public void A_model_comes_back_as_it_was_written()
    {
        GlbModel model = SmallSoldier();
        GlbModel read = GlbReader.Read(GlbWriter.Write(model));

        GlbNode hips = Assert.Single(read.Roots), expected = model.Roots[0];
        Assert.Equal(["Spine", "Body", "Wheel", "Wheel2"], hips.Children.Select(node => node.Name));
        Near(expected.Rotation, hips.Rotation);
        Assert.Equal((expected.Position, new Vector3(1, 2, 1)), (hips.Position, hips.Children[0].Scale));
        // Two nodes with one mesh must share it after reading too, not get a copy each.
        Assert.Same(hips.Children[2].Mesh, hips.Children[3].Mesh);

        GlbNode body = hips.Children[1];
        Mesh mesh = body.Mesh!, source = expected.Children[1].Mesh!;
        // The bones must be nodes of the tree just read, in the order to which the bone numbers
        // refer.
        Assert.Equal([hips, hips.Children[0]], body.Bones);
        Assert.Equal([1, -1], body.Materials);
        Assert.Equal(["Paint", "Rubber"], read.Materials);
        Assert.Equal(source.Bones, mesh.Bones);
        Assert.Equal(source.Positions, mesh.Positions);
        Assert.Equal(source.Normals, mesh.Normals);
        Assert.Equal(source.Tangents, mesh.Tangents);
        Assert.Equal(source.Uv, mesh.Uv);
        Assert.Equal(source.Colors, mesh.Colors);
        Assert.Equal(source.BoneNumbers, mesh.BoneNumbers);
        Assert.Equal(source.BoneWeights, mesh.BoneWeights);
        Assert.Equal(source.Indices, mesh.Indices);
        Assert.Equal(source.SubMeshes, mesh.SubMeshes);
        Assert.Equal(("Blink", new Vector3(0, 0, 1)), (mesh.BlendShapes[0].Name, mesh.BlendShapes[0].Positions[2]));

        AnimationClip clip = Assert.Single(read.Clips), walk = model.Clips[0];
        // The last keyframe is at 0.5 but the clip lasts 0.75, so the length cannot be worked out
        // from the keyframes alone.
        Assert.Equal((walk.Name, walk.Length, true), (clip.Name, clip.Length, clip.Loops));
        Assert.Equal(walk.Events, clip.Events);
        Assert.Equal("Hips/Spine", clip.Nodes[0].Path);
        Assert.Equal(walk.Nodes[0].Position!.Values, clip.Nodes[0].Position!.Values);
        Near(walk.Nodes[0].Rotation!.Values[1], clip.Nodes[0].Rotation!.Values[1]);
        Assert.Equal((1, 0.5f), (clip.Shapes[1].Shape, clip.Shapes[1].Weight.Values[1]));
    }

    [Fact]
    public void Other_programs_see_the_same_model_upright_and_outside_out()
    {
        ModelRoot foreign = ModelRoot.ParseGLB(GlbWriter.Write(SmallSoldier()));
        Node body = foreign.LogicalNodes.Single(node => node.Name == "Body");
        Assert.Equal(["Hips", "Spine"], Enumerable.Range(0, body.Skin.JointsCount).Select(i => body.Skin.GetJoint(i).Joint.Name));

        MeshPrimitive piece = body.Mesh.Primitives[0];
        IList<Vector3> corners = piece.GetVertexAccessor("POSITION").AsVector3Array();
        (int a, int b, int c) = piece.GetTriangleIndices().First();
        // In glTF the corners of a front face run counterclockwise, so the cross product of two
        // edges must equal the stored normal. These corners lie at Z = 0: mirroring Z alone would
        // turn the normal to +Z but leave the cross product at -Z, so the order of the corners has
        // to change as well.
        Vector3 front = Vector3.Normalize(Vector3.Cross(corners[b] - corners[a], corners[c] - corners[a]));
        Assert.Equal(piece.GetVertexAccessor("NORMAL").AsVector3Array()[a], front);

        // The Z axis of glTF points the other way, so forward becomes -Z. The clip moves the bone that it names.
        Assert.Equal(new Vector3(0, 1, -3), foreign.LogicalNodes.Single(node => node.Name == "Hips").LocalTransform.Translation);
        Assert.NotNull(foreign.LogicalAnimations[0].FindRotationChannel(foreign.LogicalNodes.Single(node => node.Name == "Spine")));
    }

    [Fact]
    public void Packed_and_sparse_values_of_other_programs_are_understood()
    {
        // Three positions of 16-bit numbers with gaps between them. The second one is replaced by half of the full range.
        const string json = """
            {"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0,"matrix":[1,0,0,0, 0,1,0,0, 0,0,1,0, 4,5,6,1]}],
             "meshes":[{"primitives":[{"attributes":{"POSITION":0}},{"attributes":{"POSITION":0},"mode":1}]}],
             "accessors":[{"bufferView":0,"componentType":5123,"normalized":true,"count":3,"type":"VEC3",
               "sparse":{"count":1,"indices":{"bufferView":1,"byteOffset":0,"componentType":5121},"values":{"bufferView":1,"byteOffset":2}}}],
             "bufferViews":[{"buffer":0,"byteLength":24,"byteStride":8},{"buffer":0,"byteOffset":24,"byteLength":8}],"buffers":[{"byteLength":32}]}
            """;
        byte[] binary = new byte[32];
        // The first position is 0xFFFF three times, which is 1 when normalized. Byte 24 is the
        // index of the replaced position, 1. Its values begin at byte 26, and 0x8080 / 65535 =
        // 32896 / 65535 = 0.50196.
        binary.AsSpan(0, 6).Fill(0xFF);
        binary[24] = 1;
        binary.AsSpan(26, 6).Fill(0x80);

        GlbNode node = GlbReader.Read(TestGlb.Join(json, binary)).Roots[0];
        Assert.Equal(new Vector3(4, 5, -6), node.Position);
        Assert.Equal(new Vector3(1, 1, -1), node.Mesh!.Positions[0]);
        Assert.Equal(0.50196f, node.Mesh.Positions[1].X, 4);
        // Without indices the corners count up 0, 1, 2, and the winding is then reversed. The
        // second primitive has mode 1, which is lines, and adds no submesh.
        Assert.Equal([0, 2, 1], node.Mesh.Indices);
        Assert.Single(node.Mesh.SubMeshes);
    }

    /// <summary>
    /// AssetReaderTests relies on the mesh Body with its four corners and on the clip Walk, so a
    /// change here reaches further than this class. The uneven scale and the turn about three axes
    /// make swapped or mirrored axes show in a comparison.
    /// </summary>
    internal static GlbModel SmallSoldier()
    {
        var hips = new GlbNode("Hips") { Position = new Vector3(0, 1, 3), Rotation = Turn.Euler(10, 20, 30) };
        var spine = new GlbNode("Spine") { Scale = new Vector3(1, 2, 1) };
        var wheel = new Mesh([default, Vector3.UnitY, Vector3.UnitX], [0, 1, 2]) { Name = "Wheel" };
        // The arrays per corner, blend shapes included, have four entries, one for each position,
        // and the weights of each corner add up to 1. The submeshes split the six indices into two
        // triangles, and the bones stand in the same order as in the node's list below.
        var body = new Mesh([default, Vector3.UnitY, Vector3.UnitX, new Vector3(1, 1, 0)], [0, 1, 2, 2, 1, 3])
        {
            Name = "Body",
            Normals = [.. Enumerable.Repeat(-Vector3.UnitZ, 4)],
            Tangents = [.. Enumerable.Repeat(new Vector4(1, 0, 0, 1), 4)],
            Uv = [default, Vector2.UnitY, Vector2.UnitX, Vector2.One],
            Colors = [Color.Red, Color.White, Color.Blue, Color.Clear],
            SubMeshes = [new SubMesh(0, 3), new SubMesh(3, 3)],
            Bones = [new Bone("Hips", Matrix4x4.CreateTranslation(0, -1, -3)), new Bone("Spine", Matrix4x4.CreateRotationX(1))],
            BoneNumbers = [default, new BoneNumbers(1, 0, 0, 0), new BoneNumbers(0, 1, 0, 0), default],
            BoneWeights = [Vector4.UnitX, Vector4.UnitX, new Vector4(0.25f, 0.75f, 0, 0), Vector4.UnitX],
            BlendShapes = [new BlendShape("Blink", [default, default, Vector3.UnitZ, default]), new BlendShape("Smile", new Vector3[4])]
        };
        // The tests take these children by index: 0 is Spine, 1 is Body, 2 and 3 are the wheels.
        hips.Children.AddRange([
            spine, new GlbNode("Body") { Mesh = body, Bones = [hips, spine], Materials = [1, -1] },
            new GlbNode("Wheel") { Mesh = wheel }, new GlbNode("Wheel2") { Mesh = wheel }]);

        float[] times = [0, 0.5f];
        var walk = new AnimationClip("Walk", 0.75f)
        {
            Loops = true,
            Nodes = [new NodeTrack("Hips/Spine") { Position = new Keyframes<Vector3>(times, [default, new Vector3(1, 2, 3)]), Rotation = new Keyframes<Quaternion>(times, [Quaternion.Identity, Turn.Euler(0, 90, 0)]) }],
            Shapes = [new ShapeTrack("Hips/Body", 0, new Keyframes<float>(times, [0, 1])), new ShapeTrack("Hips/Body", 1, new Keyframes<float>(times, [0, 0.5f]))],
            Events = [new ClipEvent(0.25f, "step")]
        };
        return new GlbModel { Roots = [hips], Clips = [walk], Materials = ["Paint", "Rubber"] };
    }

    /// <summary>
    /// A quaternion and its negative are the same rotation, so the sign of the dot product is
    /// ignored; a size of 1 means equal.
    /// </summary>
    private static void Near(Quaternion expected, Quaternion actual) => Assert.InRange(MathF.Abs(Quaternion.Dot(expected, actual)), 0.99999f, 1.00001f);
}
