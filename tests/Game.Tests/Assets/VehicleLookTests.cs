/*
 * Draws tanks and an imported glTF model in a small field and judges them by pixels, texture
 * values and mesh data. Open starts the field and waits for the game to load; LookAtTank sets the
 * shader, spawns a tank, takes the picture and removes the tank again. Differing counts the pixels
 * in which two pictures disagree. The package test writes its files before opening the game, and
 * Dispose deletes them afterwards. WriteModel builds the glTF file in memory.
 */
using System.Numerics;
using System.Text;
using SharpGLTF.Schema2;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;
using Mesh = Vantrel.Engine.Mesh;
using Scene = Vantrel.Engine.Scene;
using Texture = Vantrel.Engine.Texture;

namespace Vantrel.Tests.Assets;

/// <summary>Vehicle materials, the outline and imported models, with a graphics device.</summary>
public sealed class VehicleLookTests : IDisposable
{
    /// <summary>
    /// Eye and target are shared by the pictures that get compared, since a pixel-by-pixel
    /// comparison makes sense only from one viewpoint.
    /// </summary>
    private static readonly Vector3 From = new(9, 4, 11), At = new(0, 1.1f, 0);

    /// <summary>
    /// Lies in the mods folder that games started by other tests use as well, so it must not
    /// outlive its test.
    /// </summary>
    private readonly DirectoryInfo _mod = new(Path.Combine(GamePaths.Mods, "Universal_shaders"));

    /// <summary>
    /// Looked up at each use: a static field would be filled when the class is first touched,
    /// possibly before a game has started.
    /// </summary>
    private static RPNGraphicSetting Settings => CommonDataManager.Instance.GetRPNGraphic();

    public void Dispose()
    {
        // DirectoryInfo remembers whether the folder exists, so the state is read afresh before
        // deciding.
        _mod.Refresh();
        if (_mod.Exists)
            _mod.Delete(recursive: true);
    }

    [Fact]
    public void A_tank_looks_different_under_each_of_the_four_shaders()
    {
        using DrawnField field = Open();
        PixelBlock[] looks = [.. Enum.GetValues<EVehicleShader>().Select(shader => LookAtTank(field, shader, ShaderMaterialManager.ToonGuid))];

        // Compares each look with the earlier ones only, which covers each pair once. A thousand
        // pixels are under one percent of the 480 by 270 picture.
        for (int i = 0; i < looks.Length; i++)
            Assert.All(looks[..i], other => Assert.True(Differing(looks[i], other) > 1000, $"{(EVehicleShader)i} looks like another"));
        Assert.Empty(field.Game.Errors);
    }

    /// <summary>
    /// The hull uses SimpleLit in both cases; at middle quality the tracks keep the plain shader,
    /// and at high quality they take that of the hull.
    /// </summary>
    [Theory]
    [InlineData(ELevelLessOption.middle, "lit")]
    [InlineData(ELevelLessOption.high, "vehiclesimplelit")]
    public void Only_the_better_tracks_are_shaded_like_the_hull(ELevelLessOption quality, string shader)
    {
        using DrawnField field = Open();
        (Settings.trackQuality, Settings.vehicleShader) = (quality, EVehicleShader.SimpleLit);
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankPlayer(TestField.Info("t34_85"), Vector3.UnitY * 0.3f, Quaternion.Identity,
            static unit => ((VehicleInitSystem)unit).isForceAdvanceTrack = true);
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        field.Game.Run(1);
        field.Look(new Vector3(5, 1.2f, 6), new Vector3(1, 0.6f, 1), $"tracks-{quality}");

        // Two names are expected, so there must be exactly two track controllers, with one
        // renderer each.
        Assert.Equal([shader, shader], tank.vehicleComponents.tracksControllers.Select(static track => track.Renderers.Single().Materials[0].Shader.Name));
        Assert.Empty(field.Game.Errors);
    }

    /// <summary>
    /// The first statement writes a strong blue; the second uses an undeclared name, so the shader
    /// cannot be compiled.
    /// </summary>
    [Theory]
    [InlineData("outColor = vec4(0.0, 0.0, 4.0, 1.0);", true)]
    [InlineData("outColor = nothing;", false)]
    public void A_shader_of_a_package_paints_the_tank_or_gives_way_with_one_line(string statement, bool compiles)
    {
        // The package has to be on disk before Open starts the game and waits for it to load.
        _mod.Create();
        // The guid in this file is the one that LookAtTank later sets as the override for the
        // Custom shader.
        Write("blue.csd", ("blue.json", """{"$type": "CustomShaderData", "guid": "blue", "renderVersion": 1, "graphicsDeviceTypes": [1], "customShaderType": 1}"""));
        // The material names the shader and the shader names the fragment source, all within this
        // one bundle.
        Write("blue_mat.mat",
            ("blue.mat.json", """{"shader": "#blue.shader.json"}"""),
            ("blue.shader.json", """{"name": "blue", "passes": [{"tag": "Forward", "vertex": "mesh.vert", "fragment": "blue.frag"}]}"""),
            ("blue.frag", $"#include \"surface.glsl\"\nvoid main() {{ {statement} }}"));
        using DrawnField field = Open();
        PixelBlock empty = field.Look(From, At, "empty"), tank = LookAtTank(field, EVehicleShader.Custom, "blue");

        // Holds in both cases: a shader that fails to compile must be replaced by another, not
        // leave the tank invisible.
        Assert.True(Differing(empty, tank) > 5000, "the tank is not there");
        // Counts pixels whose blue exceeds their green by more than 120; more than 5000 of them
        // mean that the package's shader painted the tank.
        Assert.Equal(compiles, tank.Pixels.Chunk(4).Count(static pixel => pixel[2] > pixel[1] + 120) > 5000);
        if (compiles)
            Assert.Empty(field.Game.Errors);
        else
            Assert.Contains("blue_mat.mat", Assert.Single(field.Game.Errors));

        void Write(string name, params (string Path, string Text)[] files)
        {
            var bundle = new BundleWriter(files[0].Path, []);
            foreach ((string path, string text) in files)
                bundle.Add(path, Encoding.UTF8.GetBytes(text));
            File.WriteAllBytes(Path.Combine(_mod.FullName, name), bundle.ToBytes());
        }
    }

    [Fact]
    public void The_outline_lies_around_the_tank_and_not_on_it()
    {
        using DrawnField field = Open();
        PixelBlock empty = field.Look(From, At, "empty");
        VehicleInitSystem tank = field.Field.Spawn("panther_g");
        field.Game.Run(2);
        PixelBlock plain = field.Look(From, At, "plain");
        // Set directly, so the test depends on neither aiming nor spotting.
        AimOutlineManager.Instance.SetVehicle(tank);
        // The outline has to be made for the eye that takes the pictures.
        AimOutlineManager.Instance.Object.GetBelow<Outline>()!.Viewer = field.Eye;
        PixelBlock outlined = field.Look(From, At, "outlined");

        int tankPixels = Differing(empty, plain);
        // Nothing is red without the outline, so the red counted next comes from it alone.
        Assert.Equal(0, Red(plain));
        // The upper bound tells an outline from a filled shape: with 20,000 tank pixels at most
        // 4,000 may be red.
        Assert.InRange(Red(outlined), 200, tankPixels / 5);
        Assert.Empty(field.Game.Errors);

        static int Red(PixelBlock picture) => picture.Pixels.Chunk(4).Count(static pixel => pixel is [> 220, < 60, < 60, _]);
    }

    [Fact]
    public async Task An_imported_model_gets_the_mask_that_its_factors_say_and_goes_with_the_map()
    {
        using DrawnField field = Open();
        byte[] glb = WriteModel();
        // A file that lacks its last 40 bytes and an intact one are imported side by side; the
        // broken one must not affect the other.
        Task<GltfImport?> broken = GltfManager.Instance.AsyncImport(glb[..^40]), importing = GltfManager.Instance.AsyncImport(glb);
        // Asking for the same bytes again while the import runs returns the running task and
        // starts no second one.
        Assert.Same(importing, GltfManager.Instance.AsyncImport(glb));
        field.Game.RunUntil(() => importing.IsCompleted && broken.IsCompleted, atMostSeconds: 10);
        Assert.Null(await broken);
        Assert.StartsWith("A model cannot be imported", Assert.Single(field.Game.Errors));

        SceneObject holder = Scene.Create("holder");
        (await importing)!.InstantiateMainScene(holder.Transform);
        MeshRenderer plate = holder.GetBelow<MeshRenderer>()!;
        Mesh mesh = plate.Mesh!;
        // The file places the node at (1, 2, 3); the engine's Z axis points the other way.
        Assert.Equal(new Vector3(1, 2, -3), plate.Transform.Position);
        // In glTF the triangle faces +Z, so it must face -Z here. The normal is computed from the
        // order of the indices, which checks the winding too.
        Assert.Equal(-Vector3.UnitZ, UVMapper.TriangleNormal(mesh.Positions[mesh.Indices[0]], mesh.Positions[mesh.Indices[1]], mesh.Positions[mesh.Indices[2]]));

        // The expected values result from occlusion 100 at a strength of a half, roughness 200 times a quarter, and metal 240 times a half.
        Texture mask = plate.Material!.GetTexture(AssetShaderManager.MaskMapID)!;
        Assert.Equal((4, 2), (mask.Width, mask.Height));
        // Occlusion is weakened towards white: 255 - 0.5 × (255 - 100) = 177.5. Roughness is 200 ×
        // 0.25 = 50 and metal 240 × 0.5 = 120. The tolerance of one allows for rounding.
        Assert.All(field.Read(mask).Pixels[..4].Zip([178, 50, 120, 255]), static pair => Assert.InRange(pair.First, pair.Second - 1, pair.Second + 1));

        // The second mask is merged in the same frame, by the same material.
        Assert.Equal([255, 20, 30, 255], field.Read((await importing)!.Materials[1].GetTexture(AssetShaderManager.MaskMapID)!).Pixels[..4]);

        // The file has a normal map and no tangents. U runs along X; V, which glTF counts downwards, against Y.
        Assert.True(plate.Material.HasKeyword(AssetShaderManager.KeywordEnableNormal));
        Vector4 tangent = mesh.Tangents[0];
        // With a normal of -Z, the cross product with +X is -Y, so W must be 1.
        Assert.Equal((Vector3.UnitX, -Vector3.UnitY), (tangent.AsVector3(), Vector3.Cross(mesh.Normals[0], tangent.AsVector3()) * tangent.W));

        // The copy completes only as the game runs on, hence the stepping before the result is
        // read.
        Task<Texture?> copying = TextureUtil.GetTexture2DFromRT(plate.Material.GetTexture(AssetShaderManager.BaseMapID)!);
        field.Game.RunUntil(() => copying.IsCompleted, atMostSeconds: 10);
        // Four bytes are one pixel, so the last level must have shrunk to 1 by 1 and kept the
        // plain colour.
        Assert.Equal([100, 200, 240, 255], (await copying)!.Levels[^1]);

        Task clearing = GltfManager.Instance.AsyncClear();
        field.Game.RunUntil(() => clearing.IsCompleted, atMostSeconds: 10);
        Assert.True(mask.IsGone && mesh.IsGone);
        // Clearing must also forget the finished task, or a later import would hand out textures
        // and meshes that are gone.
        Assert.NotSame(importing, GltfManager.Instance.AsyncImport(glb));
    }

    private static DrawnField Open()
    {
        var field = new DrawnField(480, 270);
        field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        return field;
    }

    /// <summary>
    /// The settings are made before the tank is spawned, and the tank is destroyed at once so that
    /// the next picture does not show two.
    /// </summary>
    private static PixelBlock LookAtTank(DrawnField field, EVehicleShader shader, string guid)
    {
        (Settings.vehicleShader, Settings.vehicleShaderOverrideGuid) = (shader, guid);
        VehicleInitSystem tank = field.Field.Spawn("panther_g");
        field.Game.Run(2);
        PixelBlock picture = field.Look(From, At, $"{shader}-{guid}");
        tank.Object.DestroyNow();
        return picture;
    }

    /// <summary>
    /// A pixel counts once if any of its channels is off by more than 6: 10 against 16 is still
    /// equal, 10 against 17 is not.
    /// </summary>
    private static int Differing(PixelBlock a, PixelBlock b) =>
        a.Pixels.Chunk(4).Zip(b.Pixels.Chunk(4)).Count(static pair => pair.First.Zip(pair.Second).Any(static channel => Math.Abs(channel.First - channel.Second) > 6));

    /// <summary>One triangle that faces the viewer of glTF, with one picture in all its maps.</summary>
    internal static byte[] WriteModel()
    {
        var file = ModelRoot.CreateModel();
        // One pixel value serves all four maps. glTF reads occlusion from red, roughness from
        // green and metal from blue, so the three numbers are told apart in the mask.
        Image image = Plain([100, 200, 240, 255]);
        SharpGLTF.Schema2.Material material = file.CreateMaterial("steel");
        material.InitializePBRMetallicRoughness();
        foreach (string channel in (string[])["BaseColor", "MetallicRoughness", "Occlusion", "Normal"])
            material.FindChannel(channel)!.Value.SetTexture(0, image);
        material.FindChannel("MetallicRoughness")!.Value.SetFactor("MetallicFactor", 0.5f);
        material.FindChannel("MetallicRoughness")!.Value.SetFactor("RoughnessFactor", 0.25f);
        material.FindChannel("Occlusion")!.Value.SetFactor("OcclusionStrength", 0.5f);
        // No primitive uses this material; the test reaches it through the import's list of
        // materials.
        SharpGLTF.Schema2.Material second = file.CreateMaterial("rubber");
        second.InitializePBRMetallicRoughness();
        second.FindChannel("MetallicRoughness")!.Value.SetTexture(0, Plain([10, 20, 30, 255]));

        MeshPrimitive piece = file.CreateMesh("plate").CreatePrimitive();
        piece.Material = material;
        // Only positions and texture coordinates are given, so normals and tangents have to be
        // made on import.
        piece.SetVertexAccessor("POSITION", Values([0, 0, 0, 1, 0, 0, 0, 1, 0], SharpGLTF.Memory.AttributeFormat.Float3));
        piece.SetVertexAccessor("TEXCOORD_0", Values([0, 0, 1, 0, 0, 1], SharpGLTF.Memory.AttributeFormat.Float2));
        Node node = file.UseScene(0).CreateNode("plate");
        (node.Mesh, node.LocalMatrix) = (file.LogicalMeshes[0], Matrix4x4.CreateTranslation(1, 2, 3));
        return [.. file.WriteGLB()];

        // Eight equal pixels fill the 4 by 2 picture; PNG is lossless, so the exact values reach
        // the importer.
        Image Plain(byte[] pixel) => file.UseImage(new PixelBlock(new Int2(4, 2), PixelFormat.Rgba8, [.. Enumerable.Repeat(pixel, 8).SelectMany(static same => same)]).ToPng());

        Accessor Values(float[] numbers, SharpGLTF.Memory.AttributeFormat format)
        {
            Accessor accessor = file.CreateAccessor();
            // The 3 is the number of vertices: nine floats make three positions, six make three
            // texture coordinates.
            accessor.SetVertexData(file.UseBufferView(System.Runtime.InteropServices.MemoryMarshal.AsBytes(numbers.AsSpan()).ToArray()), 0, 3, format);
            return accessor;
        }
    }
}
