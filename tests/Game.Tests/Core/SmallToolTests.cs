/*
 * Covers small helpers that have little to do with one another: record comparison, YAML and JSON,
 * packed records, folder copies and transform wrappers. xUnit creates the class anew for each
 * test, so each one has its own HeadlessGame and begins with an empty error list. Helpers that
 * report trouble rather than throw are judged by that list. Part is the sample record for the
 * comparison and the text formats.
 */
using System.Numerics;
using CustomAttributes;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class SmallToolTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, () => { });

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Records_are_compared_to_the_last_field_also_in_a_circle()
    {
        // The two rings refer back to themselves, so the comparison has to notice objects it has
        // already visited or it would not end.
        Part a = Ring(), b = Ring();
        // The rings still count as equal with different names.
        b.name = "another";
        Assert.True(ObjectEqualUtil.IsEquals(a, b));

        // The first elements stay equal, so the second must be reached to find the difference. The
        // values are logged first, then the path to the list that holds them.
        b.next!.sizes[1] = 3;
        Assert.False(ObjectEqualUtil.IsEquals(a, b));
        Assert.Equal("2 | 3", _game.Errors[0]);
        Assert.StartsWith("Diff field name 'next/sizes/' between", _game.Errors[1]);

        // Two parts point at each other; the assignment in the return statement closes the ring
        // and yields its first part.
        static Part Ring()
        {
            var first = new Part { next = new Part { sizes = [1, 2] } };
            return first.next.next = first;
        }
    }

    [Fact]
    public void Labels_become_comments_and_arrays_travel_as_objects()
    {
        string file = Path.Combine(TestHome.NewFolder(), "part.yaml");
        YamlUtil.SerializeYamlWithCommentToFile(file, new Part { sizes = [4] });
        Assert.Contains("# @Comment: PartName @Type: String", File.ReadAllText(file));
        // The appended key matches no field and must be ignored, so files with additional keys
        // remain readable.
        Assert.Equal([4], YamlUtil.DeserializeYaml<Part>(File.ReadAllText(file) + "unknown: 1")!.sizes);

        Assert.Equal("""{"Items":[1,2]}""", JsonHelper.ToJson([1, 2]));
        // An empty array comes back empty, whereas an object without Items gives null, so callers
        // have to expect both.
        Assert.Empty(JsonHelper.FromJson<Part>(JsonHelper.ToJson<Part>([]))!);
        Assert.Null(JsonHelper.FromJson<int>("{}"));
    }

    [Fact]
    public void A_packed_record_comes_back_and_only_as_a_record()
    {
        var picture = new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8));
        var stored = JsonSerializedScriptableObject.Serialize(new CamouflageData { uvScale = new Vector2(2, 3), mask = picture });
        // The field name is not to be found in the JSON because the content is packed; the class
        // name stays beside it and selects the type to build.
        Assert.DoesNotContain("uvScale", stored.json);
        Assert.Equal(new Vector2(2, 3), Assert.IsType<CamouflageData>(JsonSerializedScriptableObject.Deserialize(stored)).uvScale);
        // Both kinds of bad input end in BadDataException: text that cannot be unpacked, and
        // readable content under the name of a class that is not a record.
        Assert.Throws<BadDataException>(() => JsonSerializedScriptableObject.Deserialize(new() { className = "CamouflageData", json = "broken" }));
        Assert.Throws<BadDataException>(() => JsonSerializedScriptableObject.Deserialize(new() { className = "GameRoot", json = stored.json }));
    }

    [Fact]
    public void A_tree_is_copied_without_its_history_and_past_what_is_in_the_way()
    {
        // The space in the folder name is deliberate: MakeRelative returns escaped paths, in which
        // it appears as %20.
        string from = Path.Combine(TestHome.NewFolder(), "my tank"), to = TestHome.NewFolder();
        foreach (string file in (string[])["a.txt", "parts/b.txt", ".git/head"])
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(from, file))!);
            File.WriteAllText(Path.Combine(from, file), "");
        }

        // The target already has an a.txt. As overwriting is off, this file costs one logged
        // error, and the copying must go on to parts/b.txt.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(to, "my tank")).FullName, "a.txt"), "mine");
        IOHelper.CopyFolder(from, to, overwrite: false, dstFolderAsName: false);
        // The file under .git is missing from the result because the history is left out.
        Assert.Equal(["my%20tank/a.txt", "my%20tank/parts/b.txt"],
            Directory.GetFiles(to, "*", SearchOption.AllDirectories).Select(file => IOHelper.MakeRelative(file, to + Path.DirectorySeparatorChar)).Order());
        Assert.StartsWith("Copy file error: ", Assert.Single(_game.Errors));
        Assert.Equal("d41d8cd98f00b204e9800998ecf8427e", IOHelper.CreateFileMd5(Path.Combine(to, "my tank", "parts", "b.txt")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_part_stays_where_it_is_when_it_gets_a_wrapper(bool isIdentityRot)
    {
        Transform hull = Scene.Create("hull").Transform, wheel = Scene.Create("wheel", hull).Transform;
        // The hull is only turned about the vertical axis, so its up direction stays upright,
        // while the wheel is tilted by one radian. That makes the two cases distinguishable by Up
        // alone.
        hull.SetPose(new Vector3(5, 0, 0), Quaternion.CreateFromYawPitchRoll(1, 0, 0));
        wheel.SetLocalPose(new Vector3(1, 2, 3), Quaternion.CreateFromYawPitchRoll(0, 1, 0));
        // A point away from the wheel's origin reveals a changed rotation as well as a changed
        // position.
        Vector3 tip = wheel.ToWorld(Vector3.One);

        Transform wrapper = WrapperUtil.CreateWrapper(wheel, isIdentityRot);
        Assert.Equal([wrapper], hull.GetChilds());
        // The sum is near zero only if both parts are: the point has not moved in the world, and
        // the wheel sits at the origin of its wrapper.
        Assert.InRange(Vector3.Distance(tip, wheel.ToWorld(Vector3.One)) + wheel.LocalPosition.Length(), 0, 0.001f);
        Assert.InRange(Vector3.Distance(wrapper.Up, (isIdentityRot ? hull : wheel).Up), 0, 0.001f);
    }

    public sealed class Part
    {
        [LocalizedLabel("PartName")] public string name = "";
        public Part? next;
        public List<int> sizes = [];
    }
}
