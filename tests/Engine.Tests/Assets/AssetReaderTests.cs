/*
 * Packs small bundles to disk, reads them back and checks how references between records, trees,
 * materials, textures and clips are resolved. Load goes through Write and Finish and keeps the
 * bundle in _loaded. The reader looks up other bundles there by name, so a bundle must be loaded
 * before one that refers to it. The nested records and the component are the types that the JSON
 * names with $type, and its keys equal their field names.
 */
using System.Numerics;
using System.Text;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class AssetReaderTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly string _folder = TestHome.NewFolder();
    private readonly Dictionary<string, Bundle> _loaded = [];

    static AssetReaderTests()
    {
        // Registers the stored names below, such as Test.Tank, so that $type finds its class.
        // Being in the static constructor, this runs before the first test. The material in the
        // tests names the shader and gets its queue, 2450, from it.
        TypeNames.AddAll(typeof(AssetReaderTests).Assembly);
        Shaders.Add("test.json", """{ "name": "asset-test", "queue": 2450, "passes": [{"tag": "Forward", "vertex": "a", "fragment": "b"}] }""", new PackageShaderFiles("", new Dictionary<string, string>()));
    }

    [Fact]
    public async Task A_vehicle_gets_its_tree_its_paint_and_its_crew_from_two_bundles()
    {
        await Load("crew.data", "crew.json", ("crew.json", """{"$type":"Test.Crew","size":5}"""));
        // A reference with a name alone means the main file of another bundle, #name a file in
        // this one, # this bundle's own main file, and #file/part a named part of a model.
        Bundle tank = await Load("tank.data", "tank.json",
            ("tank.json", """{"$type":"Test.Tank","crew":{"$ref":"crew.data"},"twin":{"$ref":"#twin.json"},"icon":{"$ref":"#icon.dds"},"tree":{"$ref":"#tank.node.json"},"clip":{"$ref":"#tank.glb/Walk"}}"""),
            ("twin.json", """{"$type":"Test.Tank","twin":{"$ref":"#"}}"""),
            ("tank.node.json", """{"name":"Tank","children":[{"name":"Turret","components":[{"$type":"Test.Paint","mesh":{"$ref":"#tank.glb/Body"},"material":{"$ref":"#paint.mat.json"}}]}]}"""),
            ("paint.mat.json", """{"shader":"asset-test","keywords":["_SNOW"],"values":{"_Color":[1,0.5,0],"_Map":{"$ref":"#icon.dds"}}}"""));

        var record = tank.Main<TankRecord>()!;
        Assert.Equal(5, record.crew!.size);
        Assert.Same(record, record.twin!.twin);
        Assert.Equal(("icon", 4, "Walk"), (record.icon!.Name, record.icon.Width, record.clip!.Name));

        var paint = record.tree!.Transform.Children[0].Object.Get<Paint>()!;
        Assert.Equal(("Body", 4), (paint.mesh!.Name, paint.mesh.Positions.Length));
        Assert.Equal((2450, true, new Vector4(1, 0.5f, 0, 1)), (paint.material!.Queue, paint.material.HasKeyword("_SNOW"), paint.material.GetVector(ShaderProperty.Id("_Color"))));
        // The record and the material both refer to icon.dds and must share one texture instead of
        // getting a copy each.
        Assert.Same(record.icon, paint.material.GetTexture(ShaderProperty.Id("_Map")));
        Assert.Equal("print(1)", tank.Find<FileAsset>("start.lua")!.Text);
    }

    [Fact]
    public async Task What_is_missing_or_wrong_takes_nothing_else_with_it()
    {
        Bundle tank = await Load("poor.data", "tank.json",
            ("tank.json", """{"$type":"Test.Tank","crew":{"$ref":"gone.data"},"icon":{"$ref":"#icon.dds"}}"""),
            ("broken.json", """{"$type":"Test.Crew","size":"many"}"""),
            ("stranger.json", """{"$type":"System.IO.FileInfo"}"""));

        // The bundle gone.data was not loaded, so its lookup gives null and the field stays empty.
        // Nothing refers to the two bad records; each is simply not found, and the main record
        // with its icon still arrives.
        Assert.Null(tank.Main<TankRecord>()!.crew);
        Assert.NotNull(tank.Main<TankRecord>()!.icon);
        Assert.Null(tank.Find<RecordAsset>("broken.json"));
        Assert.Null(tank.Find<RecordAsset>("stranger.json"));
    }

    [Fact]
    public async Task Without_a_picture_to_draw_textures_keep_their_size()
    {
        string path = Write("small.data", "tank.json", ("tank.json", """{"$type":"Test.Tank","icon":{"$ref":"#icon.dds"}}"""));
        Texture icon = (await Finish(new AssetReader { SkipsPixels = true }.ReadAsync(path))).Main<TankRecord>()!.icon!;
        Assert.Equal((4, 0), (icon.Height, icon.Levels.Length));
    }

    public void Dispose() => _host.Dispose();

    private async Task<Bundle> Load(string name, string main, params (string Path, string Text)[] files) =>
        _loaded[name] = await Finish(new AssetReader(_loaded.GetValueOrDefault).ReadAsync(Write(name, main, files)));

    private string Write(string name, string main, params (string Path, string Text)[] files)
    {
        // Each bundle gets the same picture, model and script besides the given files, so a test
        // can refer to them without listing them.
        var writer = new BundleWriter(main);
        foreach ((string path, string text) in files)
            writer.Add(path, Encoding.UTF8.GetBytes(text));
        writer.Add("icon.dds", DdsFile.Write(TextureFileTests.Noise(new TextureInfo(4, 4, PixelFormat.Rgba8))));
        writer.Add("tank.glb", GlbWriter.Write(GlbTests.SmallSoldier()));
        writer.Add("start.lua", "print(1)"u8.ToArray());

        string file = Path.Combine(_folder, name);
        SafeFile.Replace(file, writer.Write);
        return file;
    }

    /// <summary>Results of background work arrive at the start of a frame, so this steps one.</summary>
    private Task<T> Finish<T>(Task<T> task)
    {
        _host.StepFrame(0.02f);
        Assert.True(task.IsCompleted);
        return task;
    }

    [StoredName("Test.Tank")]
    public sealed class TankRecord : RecordAsset
    {
        public CrewRecord? crew;
        public TankRecord? twin;
        public Texture? icon;
        public SceneObject? tree;
        public AnimationClip? clip;
    }

    [StoredName("Test.Crew")]
    public sealed class CrewRecord : RecordAsset
    {
        public int size;
    }

    [StoredName("Test.Paint")]
    public sealed class Paint : SceneComponent
    {
        public Mesh? mesh;
        public Material? material;
    }
}
