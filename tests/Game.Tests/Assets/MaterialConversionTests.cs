/*
 * Tests how models are prepared for drawing: converting materials, merging and unwrapping meshes,
 * trigger volumes, thumbnails and texture import. Each test builds small scenes from Part and Cube
 * inside the game held by a TestField, and passes tasks to Finish, which runs that game until they
 * end. Expected values follow from a cube one unit wide around the origin, so sizes and texture
 * coordinates can be worked out by hand.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class MaterialConversionTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class anew for each test case, so each gets its own field, and Dispose
    /// ends it.
    /// </summary>
    private readonly TestField _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Owned_copies_are_each_models_own_and_shared_ones_last_until_they_are_cleared()
    {
        var source = new Material(Shaders.Get("unlit"));
        MeshRenderer[] parts = [.. Enumerable.Range(0, 7).Select(_ => Part(source))];
        // A part in the hit box layer must keep its source material, as the third expected entry
        // shows.
        parts[2].Object.Layer = SceneLayers.HitBoxLayer;
        List<Material> owned = [];

        Finish(BaseInitSystem.ApplySRPMat(null, parts[..3], isSmoothness: true, owned));
        Finish(BaseInitSystem.ApplySRPMat(null, parts[3..4], isSmoothness: true, owned));
        // The first call makes one copy for both of its visible parts; the second call makes
        // another, although the source is the same. Both are appended to the one list.
        Assert.Equal([owned[0], owned[0], source, owned[1]], parts[..4].Select(static part => part.Material));

        Finish(BaseInitSystem.ApplySRPLitMat(null, parts[4..5], isSmoothness: true));
        Finish(BaseInitSystem.ApplySRPLitMat(null, parts[5..6], isSmoothness: true));
        // Clearing only ends the sharing: part 6 gets a new copy, while the copy on parts 4 and 5
        // stays alive, as the last check shows.
        AssetShaderManager.Clear();
        Finish(BaseInitSystem.ApplySRPLitMat(null, parts[6..], isSmoothness: true));
        Assert.Same(parts[4].Material, parts[5].Material);
        Assert.NotSame(parts[5].Material, parts[6].Material);

        AssetShaderManager.DestroyOwnedMaterials(owned);
        Assert.Equal([true, true, false, true, false, false, false], parts.Select(static part => part.Material!.IsGone));
    }

    [Fact]
    public void A_model_says_which_of_its_materials_are_glass_or_have_a_shader_of_their_own()
    {
        var foreign = new Shader
        {
            Name = "foreign",
            Properties = [new(AssetShaderManager.MainTexID, ShaderPropertyKind.Texture, default), new(AssetShaderManager.MainColorID, ShaderPropertyKind.Color, new Vector4(1, 0, 0, 1))]
        };
        var paint = new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8));
        Material hull = new(foreign), glass = new(foreign), lost = new(foreign), cartoon = new(foreign), remapped = new(Shaders.Get("unlit"));
        hull.Set(AssetShaderManager.MainTexID, paint);
        // This remapping goes by shader name, so it reaches slot 4, which neither marker mentions.
        AssetShaderManager.Instance.shaderNameRemappings.Add(new ShaderNameRemapping { originShaderName = "unlit", targetShader = Shaders.Get("curtain") });
        MeshRenderer model = Part(hull, glass, lost, cartoon, remapped);
        // Slot 1 is also claimed by the second marker as Lit, but this one comes first in the list
        // and wins with Transparency. Slot 2 names a material that doesn't exist and falls back to
        // Lit with a message. Index 9 lies beyond the five slots and must do no harm.
        CoreRPMatComponent bySlot = model.Object.Add<CoreRPMatComponent>(marker => (marker.isComponentBased, marker.indexCoreRPMatParams) = (true,
        [
            new() { index = 1, coreRPShaderType = eCoreRPShaderType.Transparency, transparencyMatParam = { color = new Color(0, 1, 0, 0.5f) } },
            new() { index = 2, coreRPShaderType = eCoreRPShaderType.Custom, customNatParam = { rpnMaterialGuid = "gone" } },
            new() { index = 9 }
        ]));
        CoreRPMatComponent byMaterial = model.Object.Add<CoreRPMatComponent>(marker => marker.matData = new CoreRPMatData
        {
            coreRPMatParams =
            [
                new() { linkedMaterial = glass, coreRPShaderType = eCoreRPShaderType.Lit },
                new() { linkedMaterial = cartoon, coreRPShaderType = eCoreRPShaderType.Custom, customNatParam = { rpnMaterialGuid = ShaderMaterialManager.ToonGuid } }
            ]
        });
        _field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);

        Finish(BaseInitSystem.ApplySRPLitMat([bySlot, byMaterial], [model], isSmoothness: true));
        // Slot 3 is left out here because its toon material is recognised by its keyword instead.
        Assert.Equal(["lit", "transparent", "lit", "curtain"], model.Materials.Where((_, slot) => slot != 3).Select(static material => material.Shader.Name));
        Assert.True(model.Materials[3].HasKeyword("_TOON"));
        Assert.Same(paint, model.Materials[0].GetTexture(AssetShaderManager.BaseMapID));
        // The hull never had a colour set, so its red comes from the default of the foreign
        // shader's property; the glass takes its colour from the marker.
        Assert.Equal([new Color(1, 0, 0), new Color(0, 1, 0, 0.5f)], model.Materials.Take(2).Select(static material => material.GetColor(AssetShaderManager.BaseColorID)));
        Assert.Equal(["Fallback to default shader type Lit of gone"], _field.Game.Errors);
    }

    [Fact]
    public void Vehicles_whose_name_and_key_run_together_have_a_merged_mesh_each()
    {
        DIYCombineMeshManager merger = DIYCombineMeshManager.Instance;
        Transform vehicle = Scene.Create("vehicle").Transform;
        // The vehicle is moved and turned so that a mesh merged in world space would show up: its
        // long side would then no longer lie along X.
        vehicle.SetPose(new Vector3(50, 0, 0), Turn.Look(Vector3.UnitX));
        // The second box is mirrored, which reverses the winding of its triangles unless the
        // merger turns them round again.
        ProceduralMeshCache[] boxes = [Box(2, 1), Box(-2, -1)];

        MeshRenderer both = merger.CombineMeshCaches("T1", "90", boxes).Get<MeshRenderer>()!, again = merger.CombineMeshCaches("T1", "90", boxes).Get<MeshRenderer>()!;
        Mesh mesh = both.Mesh!;
        // Unit cubes centred at 2 and -2 reach from -2.5 to 2.5.
        Assert.Equal(5, mesh.Bounds.Size.X, 0.001f);
        // "T1" with "90" and "T19" with "0" both join to "T190". If the key were the joined text,
        // this call would get the mesh 5 wide instead of its single box.
        Assert.Equal(1, merger.CombineMeshCaches("T19", "0", boxes[..1]).Get<MeshRenderer>()!.Mesh!.Bounds.Size.X, 0.001f);
        Assert.Same(mesh, again.Mesh);
        Assert.NotSame(both.Material, again.Material);
        // A triangle's normal, computed from the order of its corners, must point the same way as
        // the stored one.
        Assert.All(mesh.Indices.Chunk(3), corners => Assert.True(
            Vector3.Dot(mesh.Normals[corners[0]], UVMapper.TriangleNormal(mesh.Positions[corners[0]], mesh.Positions[corners[1]], mesh.Positions[corners[2]])) > 0.99f, "a face is inside out"));

        ProceduralMeshCache Box(float x, float mirror)
        {
            SceneObject part = Scene.Create("part", vehicle);
            part.Transform.SetLocalPose(new Vector3(x, 0, 0), Quaternion.Identity);
            part.Transform.LocalScale = new Vector3(mirror, 1, 1);
            return new ProceduralMeshCache
            {
                mesh = Cube(),
                meshTRS = part.Transform,
                sharedMaterials = [new Material(Shaders.Get("lit"))],
                binding = new DIYRuntimeBindingData { baseData = new DIYItemData(), rule = new DIYUserDefined.Rule(), instanceObject = part, reference = part.Add<DIYBaseReference>() }
            };
        }
    }

    [Fact]
    public void A_trigger_ball_tells_of_what_falls_through_it_until_it_is_deleted()
    {
        var heard = new List<string>();
        int ball = MeshManager.Instance.CreateSphereTriggerBox(0, 10, 0, radius: 2, other => heard.Add($"{other.Name} comes"), other => heard.Add($"{other.Name} goes"));
        Drop("first");
        MeshManager.Instance.DeleteMesh(ball);
        Drop("second");

        Assert.Equal(["first comes", "first goes"], heard);
        Assert.Null(MeshManager.Instance.GetMesh(ball));

        void Drop(string name)
        {
            SceneObject stone = Scene.Create(name);
            stone.Transform.Position = new Vector3(0, 15, 0);
            stone.Add<SphereCollider>();
            stone.Add<RigidBody>();
            // The ball spans heights 8 to 12, so a stone that starts at 15 has entered and left it
            // before it gets below 4.
            _field.Game.RunUntil(() => stone.Transform.Position.Y < 4, atMostSeconds: 5);
        }
    }

    [Fact]
    public void The_corners_of_a_cube_are_split_for_its_six_sides()
    {
        Mesh faces = Cube();
        Vector3[] corners = [.. faces.Positions.Distinct()];
        // Corners at the same place become one, with each index pointing to the first match. The
        // normals are simply the corner positions, which point diagonally outwards and so belong
        // to no single side.
        var welded = new Mesh(corners, Array.ConvertAll(faces.Indices, corner => Array.IndexOf(corners, faces.Positions[corner]))) { Normals = corners };

        Mesh mapped = UVMapper.BoxUV(welded, Scene.Create("cube").Transform, scale: 4);
        // Six sides with four corners each need 24, since a shared corner would need different
        // coordinates on each side.
        Assert.Equal((8, 24), (corners.Length, mapped.Positions.Length));
        Assert.Equal(welded.Indices.Select(corner => corners[corner]), mapped.Indices.Select(corner => mapped.Positions[corner]));
        // Corners lie 0.5 from the centre, and 0.5 times the scale of 4 gives 2 on both axes.
        Assert.All(mapped.Uv, static place => Assert.Equal(new Vector2(2), Vector2.Abs(place)));
    }

    [Fact]
    public void A_thumbnail_shows_the_side_of_a_model_on_nothing()
    {
        SceneObject model = Scene.Create("model");
        // Stretched along Z, the cube looks four times as wide as high from the side, but square
        // from the front.
        model.Transform.LocalScale = new Vector3(1, 1, 4);
        model.Add<MeshRenderer>(static renderer => renderer.Mesh = Cube());

        byte[][] pixels = [.. TextureUtil.CreateThumbnail(model, 16).Levels[0].Chunk(4)];
        // Pixels are addressed as row * 16 + column. Near the left edge at middle height the model
        // is seen; near the top in the middle there is only transparent background.
        Assert.Equal([[255, 255, 255, 255], [0, 0, 0, 0]], [pixels[8 * 16 + 2], pixels[2 * 16 + 8]]);
    }

    /// <summary>
    /// With null the file is never written, so reading fails; with text, reading works but decoding
    /// fails. Both must give null and one message, not an exception.
    /// </summary>
    [Theory]
    [InlineData(null, "Failed to read texture file skin.png: ")]
    [InlineData("no picture", "Failed to decode texture file skin.png")]
    public async Task A_file_that_gives_no_picture_is_named(string? content, string line)
    {
        var file = new FileInfo(Path.Combine(TestHome.NewFolder(), "skin.png"));
        if (content is not null)
            File.WriteAllText(file.FullName, content);

        Task<Texture?> loading = TextureUtil.LoadFileAsync(file);
        Finish(loading);
        Assert.Null(await loading);
        Assert.StartsWith(line, Assert.Single(_field.Game.Errors));
    }

    [Theory]
    [InlineData(128, 0)]
    [InlineData(160, 62)]
    [InlineData(255, 255)]
    public void A_normal_map_tells_in_its_small_levels_how_bumpy_it_is(byte lean, int variance)
    {
        // The two texels lean in opposite directions, so their average in the 1x1 level is almost
        // upright and the lean survives only as variance. The levels must exist before the import
        // step, which is checked on both of them.
        Texture map = new Texture(new TextureInfo(2, 1, PixelFormat.Rgba8), [[lean, 128, 255, 0, (byte)(255 - lean), 128, 255, 0]]).WithMips(TextureWrap.Repeat);
        SorrelNormalMapUtils.ImportWrapper.OnPostprocessTexture(map, tangentSpace: true, objectSpace: false);

        Assert.InRange(map.Levels[1][2], variance - 1, variance + 1);
        // The full-size level keeps its direction in red and green, while blue is set to 0 for no
        // variance and alpha to 255.
        Assert.Equal([lean, 128, 0, 255], map.Levels[0][..4]);
    }

    private void Finish(Task task)
    {
        // The task may need frames to go on, so the game is stepped rather than the thread
        // blocked.
        _field.Game.RunUntil(() => task.IsCompleted, atMostSeconds: 10);
        Assert.Null(task.Exception);
    }

    /// <summary>
    /// The array is handed over as the renderer's slots, in the order of the arguments.
    /// </summary>
    private static MeshRenderer Part(params Material[] materials) => Scene.Create("part").Add<MeshRenderer>(renderer => renderer.Materials = materials);

    private static Mesh Cube()
    {
        var cube = new MeshBuilder();
        cube.AddBox(Vector3.Zero, Vector3.One);
        return cube.Build();
    }
}
