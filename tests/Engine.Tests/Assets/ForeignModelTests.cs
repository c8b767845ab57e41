/*
 * Feeds ModelImporter with models that are broken, oversized or merely sloppy, and checks which
 * are refused and how the others come out. Many tests start from Triangle, change its JSON as text
 * or as a tree, and let TestGlb.Join put it together with binary data, often from Corners. The
 * importer's refusals are expected as ModelRefusedException, a kind of BadDataException. Several
 * tests of excessive input also measure the memory that the thread allocates, because a refusal
 * after unpacking the data would come too late.
 */
using System.Numerics;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using SkiaSharp;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>
/// Models come from other players, also inside shared designs. A file that cannot be read must give a reason that helps its author.
/// </summary>
public sealed class ForeignModelTests
{
    /// <summary>
    /// A minimal model: one node with one mesh of three corners in 36 bytes. The cases replace
    /// pieces of this exact text, line breaks included, so a change in its spelling or order must
    /// be carried over to them.
    /// </summary>
    private const string Triangle = """
        {"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],"meshes":[{"primitives":[{"attributes":{"POSITION":0}}]}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[1,1,0]}],
        "bufferViews":[{"buffer":0,"byteLength":36}],"buffers":[{"byteLength":36}]}
        """;

    [Theory]
    [InlineData("\"asset\"", "\"extensionsRequired\":[\"KHR_draco_mesh_compression\"],\"extensionsUsed\":[\"KHR_draco_mesh_compression\"],\"asset\"", "KHR_draco_mesh_compression")]
    [InlineData("\"buffers\":[", "\"extensionsRequired\":[\"EXT_meshopt_compression\"],\"buffers\":[{\"byteLength\":5000},", "EXT_meshopt_compression")]
    [InlineData("\"bufferView\":0,\"componentType\":5126,\"count\":3", "\"componentType\":5126,\"count\":2000000000", "corners")]
    [InlineData("]}],\n\"accessors\":[{\"bufferView\":0,\"componentType\":5126,\"count\":3", ",{\"attributes\":{\"POSITION\":0}}]}],\n\"accessors\":[{\"componentType\":5126,\"count\":3000000", "corners")]
    [InlineData("\"nodes\":[0]", "\"nodes\":[0,0]", "several places")]
    [InlineData("\"mesh\":0", "\"children\":[0]", "several places")]
    [InlineData("\"count\":3", "\"count\":300", "")]
    [InlineData("\"buffers\":[{", "\"buffers\":[{\"uri\":\"../../../etc/passwd\",", "")]
    [InlineData("\"buffers\":[{", "\"buffers\":[{\"uri\":\"http://127.0.0.1:9/a.bin\",", "")]
    public void A_strange_file_is_refused_with_its_reason(string part, string strange, string reason)
    {
        // The untouched model is read first, so a refusal can only come from the replaced piece.
        // An empty reason is contained in any message, so those cases check just the exception
        // type. An accessor without a bufferView takes no binary data, which is how a tiny file
        // can claim 2,000,000,000 corners.
        Assert.Single(ModelImporter.Read(TestGlb.Join(Triangle, Corners())).Meshes);
        BadDataException problem = Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(TestGlb.Join(Triangle.Replace(part, strange), Corners())));
        Assert.Contains(reason, problem.Message);
    }

    /// <summary>These files have small errors, but model viewers open them, so the game has to as well.</summary>
    [Theory]
    [InlineData("\"scene\":0", "\"scene\":0,\"animations\":[]")]
    [InlineData("\"POSITION\":0", "\"POSITION\":0,\"JOINTS_0\":0,\"WEIGHTS_0\":0")]
    [InlineData("\"POSITION\":0}}]}],\n\"accessors\":[", "\"TEXCOORD_0\":0,\"POSITION\":1}}]}],\"accessors\":[{\"componentType\":5126,\"count\":2000000000,\"type\":\"VEC2\"},")]
    [InlineData("\"mesh\":0", "\"mesh\":0,\"matrix\":[0,1,0,0,-2,1,0,0,0,0,-3,0,0,0,0,1]")]
    public void What_a_stiff_model_does_not_need_may_be_wrong(string part, string wrong)
    {
        GlbNode node = Assert.Single(ModelImporter.Read(TestGlb.Join(Triangle.Replace(part, wrong), Corners())).Roots);
        Assert.Equal(3, node.Mesh!.Positions.Length);
        // The matrix is stored by columns: X goes to (0, 1, 0) and Y to (-2, 1, 0). The part of Y
        // along the turned X is shear and is dropped, which leaves a length of 2 and a quarter
        // turn about Z, with sin 45° = 0.7071 in the quaternion. The third column gives the scale
        // of -3.
        if (wrong.Contains("matrix"))
            Assert.Equal((new Vector3(1, 2, -3), 0.7071f), (node.Scale, MathF.Round(node.Rotation.Z, 4)));
    }

    [Fact]
    public void Photos_on_a_model_look_the_same_without_the_place_where_they_were_taken()
    {
        const string home = "52 N 13 E";
        using var bitmap = new SKBitmap(16, 16);
        bitmap.Erase(SKColors.Olive);
        byte[] place = Encoding.ASCII.GetBytes(home), jpeg = bitmap.Encode(SKEncodedImageFormat.Jpeg, 90).ToArray();
        // Behind the two bytes that start a JPEG comes an APP1 segment, FF E1, whose length counts
        // its own two bytes: 9 characters give 11. The place is added once more behind the end of
        // the picture.
        byte[] photo = [.. jpeg[..2], 0xFF, 0xE1, 0, (byte)(place.Length + 2), .. place, .. jpeg[2..], .. place];

        // Some screenshot tools leave the rest of an earlier picture behind the end.
        byte[] screenshot = [.. bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray(), .. "IDAT"u8, .. place];
        JsonNode model = JsonNode.Parse(Triangle)!;
        model["bufferViews"] = JsonSerializer.SerializeToNode(new[] { (0, 36), (36, photo.Length), (36 + photo.Length, screenshot.Length) }
            .Select(static view => new { buffer = 0, byteOffset = view.Item1, byteLength = view.Item2 }));
        model["buffers"]![0]!["byteLength"] = 36 + photo.Length + screenshot.Length;
        model["images"] = JsonSerializer.SerializeToNode(
            new object[] { new { bufferView = 1 }, new { bufferView = 1 }, new { bufferView = 2 }, new { uri = "data:image/jpeg;base64," + Convert.ToBase64String(photo) } });
        model["textures"] = JsonSerializer.SerializeToNode(Enumerable.Range(0, 4).Select(static source => new { source }));
        model["materials"] = JsonSerializer.SerializeToNode(Enumerable.Range(0, 4).Select(static index => new { pbrMetallicRoughness = new { baseColorTexture = new { index } } }));
        // The zeros fill the binary part up to a multiple of four, as GLB demands. RemoveMetadata
        // works in place, so it gets a copy and the original stays for comparison.
        byte[] file = TestGlb.Join(model.ToJsonString(), [.. Corners(), .. photo, .. screenshot, .. new byte[-(photo.Length + screenshot.Length) & 3]]), clean = [.. file];
        GlbPhotos.RemoveMetadata(clean);

        Assert.Equal(file.Length, clean.Length);
        Assert.Equal(Pictures(file), Pictures(clean));
        // Images 0 and 1 use the same bufferView and become one texture, so four images give
        // three.
        Assert.Equal(3, Pictures(clean).Length);
        Assert.DoesNotContain(home, Encoding.Latin1.GetString(clean));
        // Base64 would hide the text from the search above, so the embedded picture is decoded and
        // searched by itself.
        string uri = JsonNode.Parse(new GlbFile(clean).Json.Span)!["images"]![3]!["uri"]!.GetValue<string>();
        Assert.DoesNotContain(home, Encoding.Latin1.GetString(Convert.FromBase64String(uri.Split(',')[1])));

        static byte[][] Pictures(byte[] glb) => [.. ModelImporter.Read(glb).Textures.Select(static texture => texture.Levels[0])];
    }

    [Theory]
    [InlineData("")]
    [InlineData("\"pbrMetallicRoughness\":{},")]
    public void A_picture_lies_as_its_own_mapping_says(string plainColor)
    {
        const string mapped = """
            {"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],"extensionsUsed":["KHR_materials_pbrSpecularGlossiness","KHR_texture_transform"],
            "meshes":[{"primitives":[{"attributes":{"POSITION":0,"TEXCOORD_0":1,"TEXCOORD_1":2},"material":0}]}],"textures":[{}],
            "materials":[{"extensions":{"KHR_materials_pbrSpecularGlossiness":{"diffuseFactor":[0,1,0,1],
            "diffuseTexture":{"index":0,"texCoord":1,"extensions":{"KHR_texture_transform":{"offset":[0.5,0.25],"scale":[2,3]}}}}}}],
            "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3"},{"componentType":5126,"count":3,"type":"VEC2"},{"bufferView":1,"componentType":5126,"count":3,"type":"VEC2"}],
            "bufferViews":[{"buffer":0,"byteLength":36},{"buffer":0,"byteOffset":12,"byteLength":24}],"buffers":[{"byteLength":36}]}
            """;
        ImportedModel model = ModelImporter.Read(TestGlb.Join(mapped.Replace("\"materials\":[{", "\"materials\":[{" + plainColor), Corners()));
        // TEXCOORD_1 starts at byte 12 of the corners, so its pairs are (1, 0), (0, 0), (1, 0).
        // Scaled by (2, 3) and moved by (0.5, 0.25), the first becomes (2.5, 0.25), and V is
        // turned over to 0.75. TEXCOORD_0 has no data and would give U = 0.5 for all three.
        Assert.Equal([new(2.5f, 0.75f), new(0.5f, 0.75f), new(2.5f, 0.75f)], Assert.Single(model.Meshes).Uv);
        // Red is 0 in the extension's diffuse factor but 1 in the default colour of an empty
        // pbrMetallicRoughness, so this shows that the extension wins.
        Assert.Equal(0, model.Materials[0].BaseColor.R);
    }

    /// <summary>An empty entry takes three bytes in the file, but far more memory once it is read.</summary>
    [Fact]
    public void Empty_things_without_end_are_refused_before_they_are_read()
    {
        string list = string.Concat(Enumerable.Repeat("{},", 5_000_000));
        foreach (string kind in (string[])["nodes", "materials", "extras"])
        {
            byte[] file = TestGlb.Join($"{{\"asset\":{{\"version\":\"2.0\"}},\"{kind}\":[{list}{{}}]}}", []);
            // Measured after the file is made, so its 15 MB are left out. The limit of 1 MiB
            // covers both readers together and is less than one copy of the JSON.
            long before = GC.GetAllocatedBytesForCurrentThread();
            Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(file, ModelImporter.MaxPixels));
            Assert.Throws<BadDataException>(() => GlbReader.Read(file));
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
        }
    }

    [Fact]
    public void Empty_lists_without_end_are_refused_before_they_are_read()
    {
        string lists = string.Concat(Enumerable.Repeat("[],", 5_000_000));
        // The rest of this model is valid, so the refusal has to come from the lists. The 0
        // follows the last comma because JSON allows none before the bracket.
        byte[] file = TestGlb.Join(Triangle.Replace("\"scene\":0", $"\"scene\":0,\"extras\":[{lists}0]"), Corners());
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(file));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
    }

    [Fact]
    public void Nodes_that_hang_too_deep_are_refused_before_the_stack_is_full()
    {
        // Node 0 has node 1 as its child and so on; the empty node at the end is number 100,000. A
        // stack overflow cannot be caught in .NET and would end the whole test run instead of
        // failing one test.
        string chain = string.Concat(Enumerable.Range(1, 100_000).Select(static next => $"{{\"children\":[{next}]}},"));
        byte[] file = TestGlb.Join($"{{\"asset\":{{\"version\":\"2.0\"}},\"scenes\":[{{\"nodes\":[0]}}],\"nodes\":[{chain}{{}}]}}", Corners());
        Assert.Contains("deep", Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(file)).Message);
    }

    /// <summary>Some programs write the vertices of all primitives into one list. Each primitive must take only those that it uses.</summary>
    [Fact]
    public void Of_shared_corners_each_piece_takes_its_own()
    {
        const string pair = """
            {"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],
            "meshes":[{"primitives":[{"attributes":{"POSITION":0},"indices":1},{"attributes":{"POSITION":0},"indices":2}]}],
            "accessors":[{"bufferView":0,"componentType":5126,"count":6,"type":"VEC3","min":[0,0,0],"max":[5,1,0]},
            {"bufferView":1,"componentType":5123,"count":3,"type":"SCALAR"},{"bufferView":2,"componentType":5123,"count":3,"type":"SCALAR"}],
            "bufferViews":[{"buffer":0,"byteLength":72},{"buffer":0,"byteOffset":72,"byteLength":6},{"buffer":0,"byteOffset":80,"byteLength":6}],"buffers":[{"byteLength":88}]}
            """;
        byte[] corners = [.. Enumerable.Range(0, 6).SelectMany(static i => (float[])[i, i % 2, 0]).SelectMany(BitConverter.GetBytes)];
        // Indices 3, 4, 5 lie at byte 72 and 0, 1, 2 at byte 80; the zero after each group fills
        // it up to eight bytes.
        byte[] joined = [.. new short[] { 3, 4, 5, 0, 0, 1, 2, 0 }.SelectMany(BitConverter.GetBytes)];
        Mesh mesh = Assert.Single(ModelImporter.Read(TestGlb.Join(pair, [.. corners, .. joined])).Meshes);
        // Each piece uses three of the six corners; a full copy of the list for both would give
        // 12. X equals the corner's number and so shows the order: 3, 4, 5 becomes 3, 5, 4,
        // because the importer reverses the winding.
        Assert.Equal(6, mesh.Positions.Length);
        Assert.Equal([3, 5, 4, 0, 2, 1], mesh.Indices.Select(corner => mesh.Positions[corner].X));
    }

    /// <summary>Many programs write normals that are not unit length, or that have no direction. A file may also store them where its triangles are.</summary>
    [Theory]
    [InlineData(44, 0x3F)]
    [InlineData(44, 0x7F)]
    [InlineData(36, 0x3F)]
    public void A_wrong_normal_is_mended_and_changes_no_triangle(int normals, byte exponent)
    {
        string json = $$"""
            {"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],"meshes":[{"primitives":[{"attributes":{"POSITION":0,"NORMAL":1},"indices":2}]}],
            "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[1,1,0]},
            {"bufferView":1,"componentType":5126,"count":3,"type":"VEC3"},{"bufferView":2,"componentType":5123,"count":3,"type":"SCALAR"}],
            "bufferViews":[{"buffer":0,"byteLength":36},{"buffer":0,"byteOffset":{{normals}},"byteLength":36},{"buffer":0,"byteOffset":36,"byteLength":6}],"buffers":[{"byteLength":80}]}
            """;
        // Byte 36 holds the indices 0, 1, 2. Byte 44 holds the float 00 00 80 3F, which is 1, or
        // with 7F infinity, and zeros follow, so two normals there have no direction. With normals
        // at 36 the first one overlaps the indices, and mending it inside the file would change
        // the triangle.
        byte[] file = TestGlb.Join(json, [.. Corners(), 0, 0, 1, 0, 2, 0, 0xC0, 0x3F, 0, 0, 0x80, exponent, .. new byte[32]]);
        Mesh mesh = Assert.Single(ModelImporter.Read(file).Meshes);
        Assert.Equal([0, 2, 1], mesh.Indices);
        Assert.All(mesh.Normals, static normal => Assert.Equal(1, normal.Length(), 1e-3f));
    }

    [Fact]
    public void Neither_half_a_file_nor_another_kind_is_a_model()
    {
        byte[] whole = TestGlb.Join(Triangle, Corners());
        foreach (byte[] file in (byte[][])[whole[..^20], whole[..30], [], "solid cube"u8.ToArray(), new byte[1 << 12]])
            Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(file));
    }

    [Fact]
    public void A_file_may_leave_out_its_length_but_not_claim_more_than_it_has()
    {
        byte[] file = TestGlb.Join(Triangle, Corners());
        // Bytes 8 to 11 of a GLB hold the total length; zero is accepted as not given.
        file.AsSpan(8, 4).Clear();
        Assert.Single(ModelImporter.Read(file).Meshes);

        // This is the top byte of the first chunk's length, which now claims over 1.8 billion
        // bytes. The memory check shows that no buffer of that size is made for it.
        file[15] = 0x70;
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<ModelRefusedException>(() => ModelImporter.Read(file));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
    }

    private static byte[] Corners() => [.. new float[] { 0, 0, 0, 1, 0, 0, 0, 1, 0 }.SelectMany(BitConverter.GetBytes)];
}
