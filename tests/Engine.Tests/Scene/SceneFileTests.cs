/*
 * Checks how JSON node files turn into trees of objects, and how whole scenes are loaded from a
 * folder. Build parses a text and collects complaints in _problems instead of throwing, so tests
 * compare both the tree and the messages. Write puts files into a folder of the test's own, which
 * SceneFolder then reads, for nodes that use other files and for Scene.Load. Loading goes on over
 * frames, so RunFrames has to run before its outcome is checked.
 */
using System.Numerics;
using System.Text;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneFileTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly string _folder = TestHome.NewFolder();
    private readonly List<string> _problems = [];

    /// <summary>
    /// Files name components by registered names, so SignPost must be known before the first parse.
    /// A static constructor does this once, while the instance is built anew for each test case.
    /// </summary>
    static SceneFileTests() => TypeNames.Add(typeof(SignPost), "SignPost");

    public void Dispose() => _host.Dispose();

    [Fact]
    public void A_file_becomes_a_tree_with_its_references()
    {
        // A reference is "@" and a path from the root of the file, then optionally a component
        // with an index counted from 0: SignPost[1] is the second one on the Tower. The sign
        // refers to nodes that come later in the text, so references can be filled only after the
        // tree exists. Comments and trailing commas are accepted.
        SceneObject village = Build("""
            {   // people write these files
                "name": "Village", "tag": "Shelter",
                "components": [ {"$type": "SignPost", "text": "Halt!", "pointsAt": "@Church/Tower", "next": "@Church/Tower:SignPost[1]", "size": [1, 2, 3]} ],
                "children": [
                    { "name": "Church", "pos": [4, 0, 2], "rot": [0, 90, 0], "scale": 2, "layer": 16, "children": [
                        { "name": "Tower", "active": false, "components": [ {"$type": "SignPost"}, {"$type": "SignPost", "Enabled": false, "all": ["@", "@Church"]} ] },
                    ] },
                ],
            }
            """);

        Assert.Empty(_problems);
        SignPost sign = village.Get<SignPost>()!;
        Transform church = village.Transform.Find("Church")!;
        SceneObject tower = church.Find("Tower")!.Object;
        Assert.Equal(("Village", "Shelter", "Halt!", new Vector3(1, 2, 3)), (village.Name, village.Tag, sign.Text, sign.Size));
        Assert.Equal((new Vector3(4, 0, 2), new Vector3(2), 16, false), (church.Position, church.LocalScale, church.Object.Layer, tower.Active));
        Assert.Equal(90, Turn.Angles(church.Rotation).Y, 1e-3f);
        Assert.Same(tower.Transform, sign.PointsAt);
        Assert.Same(tower.Components[1], sign.Next);
        // "@" alone is the root of the file, even when written on a component deep in the tree.
        Assert.Equal([village, church.Object], sign.Next!.All);
        Assert.False(sign.Next.Enabled);
        // Build hands back a tree that is not part of the running scene.
        Assert.False(village.InScene);
    }

    [Fact]
    public void A_file_uses_others_and_changes_their_parts()
    {
        Write("props/lamp", """{ "name": "Lamp", "components": [ {"$type": "SignPost", "text": "40 W", "pointsAt": "@Bulb"} ], "children": [ {"name": "Bulb", "components": [ {"$type": "SignPost"} ]} ] }""");
        Write("props/loop", """{ "name": "Loop", "children": [ {"use": "props/loop"} ] }""");
        SceneObject street = Build("""
            { "name": "Street", "children": [
                { "use": "props/lamp" },
                { "use": "props/lamp", "name": "Old lamp", "pos": [9, 0, 0], "set": {":SignPost.text": "25 W", "Bulb:SignPost.pointsAt": "@Lamp"} },
                { "use": "props/loop" },
                { "use": "props/none", "name": "Lost" } ] }
            """, new SceneFolder(_folder));

        Transform first = street.Transform.Children[0], second = street.Transform.Children[1];
        Assert.Equal(("40 W", "25 W"), (first.Object.Get<SignPost>()!.Text, second.Object.Get<SignPost>()!.Text));
        Assert.Same(second.Find("Bulb"), second.Object.Get<SignPost>()!.PointsAt);
        Assert.Same(first, second.Find("Bulb")!.Object.Get<SignPost>()!.PointsAt);
        Assert.Equal(new Vector3(9, 0, 0), second.Position);
        // The build comes to an end although props/loop uses itself. The missing file is reported
        // against the parent, since the lost node was never made.
        Assert.Equal(["test: 'Street', use: the SceneObject 'props/none' is not in " + _folder], _problems);
    }

    /// <summary>
    /// Each row has one mistake and expects one message, made of the file's name, the path of the
    /// node and the member at fault. The rest must still be read: the valid size after the wrong
    /// text adds no second complaint.
    /// </summary>
    [Theory]
    [InlineData("""{"name": "A", "children": [ {"name": "B", "components": [ {"$type": "SignPost", "txet": "?"} ]} ]}""", "test: 'A/B', SignPost.txet: SignPost stores no such field")]
    [InlineData("""{"name": "A", "components": [ {"$type": "SignPost", "text": 5, "size": [1, 1, 1]} ]}""", "test: 'A', SignPost.text: a text is wanted here, not 5")]
    [InlineData("""{"name": "A", "components": [ {"$type": "SignPost", "pointsAt": "@B/C"} ]}""", "test: 'A', SignPost.pointsAt: 'B/C' leads nowhere: 'A' has no child 'B'")]
    [InlineData("""{"name": "A", "components": [ {"$type": "System.Diagnostics.Process"} ]}""", "test: 'A', components: there is no component 'System.Diagnostics.Process'")]
    [InlineData("""{"name": "A", "layer": 40}""", "test: 'A', layer: 'A' cannot be on layer 40; there are 32, from 0.")]
    [InlineData("""{"name": "A", "possition": [1, 2, 3]}""", "test: 'A', possition: nodes have no such thing")]
    [InlineData("""{"name": "A", "children": [ 7 ]}""", "test: 'A', a node must be an object in braces")]
    [InlineData("""{"name": "A", "set": {"B.text": 1}}""", "test: 'A', set \"B.text\": 'B' leads nowhere: 'A' has no child 'B'")]
    public void What_does_not_fit_is_named_and_left_out(string json, string problem)
    {
        SceneObject root = Build(json);
        Assert.Equal([problem], _problems);
        Assert.Equal("A", root.Name);
    }

    [Fact]
    public void A_loaded_scene_takes_the_place_of_the_old_one()
    {
        Write("Boot", """{ "name": "Boot root", "components": [ {"$type": "SignPost"} ] }""");
        Write("Broken", """{ "name": """);
        _host.Scenes = new SceneFolder(_folder);
        SceneObject keeper = Scene.Create("keeper");
        // Marks the one object that has to survive a load in Single mode.
        keeper.KeepAcrossScenes();
        SceneObject old = Scene.Create("old");
        var loaded = new List<string>();
        var progress = new List<float>();
        // Records whether the new root can be found and its component already works when the event
        // is raised; "Boot True" means both.
        Scene.Loaded += name => loaded.Add($"{name} {Scene.Find("Boot root")!.Get<SignPost>()!.IsWorking}");

        Task broken = Scene.Load("Broken", LoadMode.Single);
        Task missing = Scene.Load("Missing", LoadMode.Single);
        RunFrames();
        // A file that cannot be read fails its task, whereas a missing one completes normally.
        // Either way the old scene stays, because it is cleared only for a scene that could be
        // loaded.
        Assert.StartsWith("Broken.node.json: ", Assert.IsType<BadDataException>(broken.Exception!.InnerException).Message);
        Assert.True(missing.IsCompletedSuccessfully && old.Exists());

        Scene.Load("Boot", LoadMode.Single, progress.Add);
        RunFrames();
        Assert.Equal(["Boot True"], loaded);
        Assert.True(old.IsGone);
        Assert.Equal(["keeper", "Boot root"], _host.Roots.Select(root => root.Name));
        // Progress stays below 1 even at its last report; the finished task or Loaded tells the
        // end.
        Assert.All(progress, share => Assert.InRange(share, 0, 0.99f));

        // Additive removes nothing, so a second root of the same name appears beside the first.
        Scene.Load("Boot", LoadMode.Additive);
        RunFrames();
        Assert.Equal(["keeper", "Boot root", "Boot root"], _host.Roots.Select(root => root.Name));
    }

    private void RunFrames()
    {
        for (int i = 0; i < 5; i++)
            _host.StepFrame(0.02f);
    }

    /// <summary>
    /// The name "test" is what each message in _problems starts with. Without a resolver, a text
    /// can be built as long as it uses no other files.
    /// </summary>
    private SceneObject Build(string json, IReferenceResolver? assets = null) =>
        SceneFile.Parse(Encoding.UTF8.GetBytes(json), "test").Build(assets, _problems.Add);

    /// <summary>
    /// Names may contain folders, as in "props/lamp", so the directory is made first. Scenes are
    /// looked up with the same ending, .node.json.
    /// </summary>
    private void Write(string name, string json)
    {
        string path = Path.Combine(_folder, name + ".node.json");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, json);
    }

    public sealed class SignPost : SceneComponent
    {
        public string Text = "";
        public Transform? PointsAt;
        public SignPost? Next;
        public List<SceneObject> All = [];
        /// <summary>
        /// A property is stored only because of the mark; the public fields above need none. Files
        /// may write these names in lower case.
        /// </summary>
        [Stored] public Vector3 Size { get; set; }
    }
}
