using System.Numerics;
using System.Text.Json;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.Infantry;
using Xunit;

namespace Vantrel.Tests.Vehicle.Crew;

/// <summary>Third-party avatars in a package.</summary>
public sealed class ForeignAvatarTests : IDisposable
{
    private readonly DirectoryInfo _mod = Directory.CreateDirectory(Path.Combine(GamePaths.Mods, "Universal_avatar"));

    /// <summary>Registers the names of record types, since the test packs a record before it starts a game.</summary>
    static ForeignAvatarTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    public void Dispose() => _mod.Delete(recursive: true);

    [Theory, InlineData(1.4f, false), InlineData(2, false), InlineData(1.6f, true)]
    public void Any_size_and_any_bone_axes_face_forwards_and_hold_the_rim(float height, bool isOld)
    {
        using TestField field = FieldWith(Avatar(height, isOld), height);
        VehicleInitSystem tank = field.Spawn("t34_85");
        CharacterMonoComponent man = tank.Command(field.Game, "guest");

        Assert.InRange(tank.HandsOff, 0, 0.03f);
        Assert.InRange(tank.EyeHeight / height, 0.25f, 0.38f);
        Assert.InRange(Local(HumanBone.RightUpperArm).X - Local(HumanBone.LeftUpperArm).X, 0.19f * height, 0.22f * height);
        Assert.True(Local(HumanBone.RightLowerLeg).Z > Local(HumanBone.RightFoot).Z, "the knees bend backwards");
        Assert.Equal(ExpressionKey.Happy, Assert.Single(man.vrm10Instance!.Expressions).Name);

        // The commander's package is updated while he stands in the hatch.
        CharacterManager.Instance.RemoveCharacter(man.characterData!);
        field.Game.Run(0.2f);
        Assert.False(man.Object.GetBelow<SkinnedMeshRenderer>(inactive: true)!.Mesh!.IsGone);
        Assert.Empty(field.Game.Errors);

        Vector3 Local(HumanBone bone) => tank.Hatch.hatchTransform!.ToLocal(man.GetHumanoidBone(bone)!.Position);
    }

    [Fact]
    public void A_soldier_without_a_chest_bone_holds_his_weapon_and_can_be_hit_there()
    {
        const float height = 1.7f;
        using TestField field = FieldWith(Avatar(height, isOld: false, without: "Chest"), height);
        field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        var guest = SoliderInfo.CreateFromCrew(new CrewData { guid = "guest", vrmCharacterGuid = "guest" });
        ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyBot(guest, Vector3.UnitY * 0.1f, Quaternion.Identity, TeamManager.Team.blue, isAttack: false,
            unit => (((ArmyInitSystem)unit).soliderInfo, ((ArmyInitSystem)unit).weaponInfos) = (guest, VehicleInfoManager.Instance.ResolveWeaponGuids(["mp40"])));
        field.Game.RunUntil(() => soldier.IsLoaded, atMostSeconds: 10);
        field.Game.Run(1);

        Vector3 chest = soldier.Part(EInternalModuleType.Heart).Transform.Position;
        Assert.InRange(chest.Y / height, 0.65f, 0.85f);
        Assert.All([HumanBone.LeftHand, HumanBone.RightHand], hand => Assert.InRange(MathF.Abs(soldier.character!.GetHumanoidBone(hand)!.Position.X), 0, 0.2f * height));
        Assert.Empty(field.Game.Errors);
    }

    [Theory]
    [InlineData("cut off", "ends too early", false)]
    [InlineData("no hips", "no bone for Hips", false)]
    [InlineData("bad text", "description cannot be read", false)]
    [InlineData("short blob", "Malformed VRM texture blob", true)]
    public void A_bad_file_gives_one_line_and_the_battle_goes_on(string fault, string line, bool isShown)
    {
        byte[] file = Avatar(1.7f, isOld: false, without: fault == "no hips" ? "Hips" : "", blobBytes: fault == "short blob" ? 63 : 64);
        if (fault == "bad text")
            file[file.AsSpan().IndexOf("happy"u8)] = 0xFF;
        using TestField field = FieldWith(fault == "cut off" ? file[..(file.Length / 2)] : file, 1.7f);
        VehicleInitSystem[] tanks = [field.Spawn("t34_85"), field.Spawn("t34_85", new Vector3(20, 0, 0))];
        foreach (VehicleInitSystem tank in tanks)
            tank.commanderCrewData.Set(new CrewData { vrmCharacterGuid = "guest" });
        field.Game.Run(3);

        Assert.Contains(line, Assert.Single(field.Game.Errors));
        Assert.All(tanks, tank => Assert.Equal((isShown, isShown), (tank.Crew.IsCharacterVisible(), tank.Hatches.IsHatchOpened)));
    }

    [Fact]
    public void Springs_that_take_minutes_to_find_are_refused()
    {
        const int nodes = 20_000, springs = 1000;
        var file = new GlbEditor(Avatar(1.7f, isOld: false));
        int first = file.Json["nodes"]!.AsArray().Count, root = file.NodeNamed("Armature");
        int[] children = [.. Enumerable.Range(first, nodes)];
        foreach (int child in children)
            file.Append("nodes", new { name = $"{child}" });
        file.Json["nodes"]![root]!["children"] = JsonSerializer.SerializeToNode(children.Prepend(file.NodeNamed("Hips")));
        file.Extend(file.Json, "VRMC_springBone", new { springs = Enumerable.Repeat(new { joints = new[] { new { node = root }, new { node = children[^1] } } }, springs) });
        Assert.Contains("too often", Assert.Throws<BadDataException>(() => VrmReader.Read(file.ToBytes())).Message);
    }

    [Theory, InlineData(MemoryPressureLevel.Elevated, 16, 5), InlineData(MemoryPressureLevel.High, 8, 4)]
    public void While_memory_is_short_a_blob_loses_its_largest_level(MemoryPressureLevel pressure, int side, int levels)
    {
        using var field = new TestField();
        MemoryPressureManager.Instance.DebugOverride = pressure;
        byte[] blob = OrvelVrmTexture.Pack(16, 16, BlobTextureFormat.ARGB32, 5, [.. Enumerable.Range(0, 341 * 4).Select(static i => (byte)(i % 4))]);
        Texture? texture = null;
        Load().Forget("Loading");
        field.Game.RunUntil(() => texture is not null, atMostSeconds: 1);
        Assert.Equal((side, levels, TextureFilter.Mipmaps), (texture!.Width, texture.Info.MipCount, texture.Info.Filter));

        async Task Load() =>
            texture = await new OrvelVrmTextureDeserializer().LoadTextureAsync(new VrmTextureInfo(blob, OrvelVrmTexture.MimeType, false, TextureFilter.Linear, TextureWrap.Repeat));
    }

    /// <summary>An avatar whose bones all have rotated axes, and a triangle with a texture of 4 by 4.</summary>
    internal static byte[] Avatar(float height, bool isOld, string without = "", int blobBytes = 64)
    {
        GlbNode[] bones = Skeleton.Nodes(height / Skeleton.Height);
        var random = new Rand(3);
        foreach (GlbNode bone in bones.Reverse())
        {
            bone.Rotation = Turn.Euler(random.InSphere() * 180);
            Quaternion back = Quaternion.Conjugate(bone.Rotation);
            bone.Children.ForEach(child => (child.Position, child.Rotation) = (Vector3.Transform(child.Position, back), back * child.Rotation));
        }

        var skin = new GlbNode("Skin") { Mesh = new Mesh([Vector3.Zero, Vector3.UnitY, Vector3.UnitX], [0, 1, 2]), Materials = [0] };
        var armature = new GlbNode("Armature") { Rotation = Turn.Euler(0, isOld ? 0 : 180, 0), Children = { bones[0] } };
        var file = new GlbEditor(GlbWriter.Write(new GlbModel { Roots = [armature, skin], Materials = ["skin"] }));
        int view = file.AddView(OrvelVrmTexture.Pack(4, 4, BlobTextureFormat.RGBA32, 1, new byte[blobBytes]));
        int index = file.Append("textures", new { source = file.Append("images", new { mimeType = OrvelVrmTexture.MimeType, bufferView = view }) });
        file.Json["materials"]![0]!["pbrMetallicRoughness"] = JsonSerializer.SerializeToNode(new { baseColorTexture = new { index } });

        var named = bones.Where(bone => bone.Name != without).Select(bone => new { bone = JsonNamingPolicy.CamelCase.ConvertName(bone.Name), node = file.NodeNamed(bone.Name) }).ToArray();
        if (isOld)
            file.Extend(file.Json, "VRM", new { humanoid = new { humanBones = named }, blendShapeMaster = new { blendShapeGroups = new[] { new { presetName = "joy" } } } });
        else
            file.Extend(file.Json, "VRMC_vrm", new { humanoid = new { humanBones = named.ToDictionary(one => one.bone) }, expressions = new { preset = new { happy = new { } } } });
        return file.ToBytes();
    }

    private TestField FieldWith(byte[] avatar, float height)
    {
        var record = new VrmCharacterData { Name = "guest", guid = "guest", height = height, hatchStartPosition = height * 0.6f - HatchPoseJob.RimAboveSlot };
        var package = new ModPackageInfo { guid = "guests", modVersion = 2, buildTarget = "Universal", fileManifests = [new() { n = "guest.vcd" }, new() { n = "guest-model.vrm" }] };
        File.WriteAllBytes(Path.Combine(_mod.FullName, "guest.vcd"), RecordBundle.Pack(record));
        File.WriteAllBytes(Path.Combine(_mod.FullName, "guest-model.vrm"), avatar);
        File.WriteAllText(Path.Combine(_mod.FullName, "package.json"), RecordJson.Write(package));

        var field = new TestField();
        field.Game.RunUntil(() => CharacterManager.Instance.TryGetCharacter("guest", out _), atMostSeconds: 30);
        return field;
    }
}
