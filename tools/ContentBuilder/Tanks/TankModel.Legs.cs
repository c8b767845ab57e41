using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Walkers. The model's root is the rig: the steps move it, and with it every node from which the game reads the vehicle's position.
public sealed partial class TankModel
{
    private const string ClipFile = "gait.glb";
    private const float Skin = 0.05f;

    private void AddLegs(LegsFile legs)
    {
        foreach ((Section limb, Vector3 joint) in _tank.Limbs)
        {
            SceneNode node = _root.Add(limb.Name, joint, SceneLayers.VehicleRig);
            AddSection(node, limb, joint);
            if (!limb.Name.EndsWith("Foot"))
                continue;

            SceneNode sole = node.Add("Sole", -Vector3.UnitY * legs.Foot.Length, SceneLayers.Wheel)
                .With(nameof(SphereCollider), new JsonObject { ["radius"] = 0.2f, ["isTrigger"] = true }).With(nameof(MechLegEndPoint), []);
            Refer("mechLegEndPointList", sole.Reference);
        }

        // One capsule for walking, and a slimmer one inside it that stops vehicles from driving into the legs.
        float radius = legs.Hip.X + 0.4f, height = _tank.Extent.Max.Y;
        _root.With(nameof(CharacterController), new JsonObject
        {
            ["center"] = SceneNode.Vector(Vector3.UnitY * (height / 2 + Skin)),
            ["radius"] = radius,
            ["height"] = height,
            ["skinWidth"] = Skin,
            ["slopeLimit"] = 38,
            ["stepOffset"] = legs.Hip.Y / 4
        });
        _root.Add("Stance", Vector3.UnitY * (legs.Hip.Y / 2 + Skin), SceneLayers.VehicleRig)
            .With(nameof(CapsuleCollider), new JsonObject { ["radius"] = radius - 2 * Skin, ["height"] = legs.Hip.Y });
        _root.With(nameof(Animator), new JsonObject { ["controller"] = AddController(legs), ["motionNode"] = Gait.MotionNode });
        _root.With(nameof(MechAnimatorController), new JsonObject { ["walkSound"] = JsonNode.Parse(RecordJson.Write(Sounds.Event("vehicles/step"))) });
        _references["mechAnimatorController"] = _root.Reference;
    }

    private void AddJet(SceneNode node, Vector3 place)
    {
        const float bellLength = 0.5f;
        SceneNode jet = node.Add(new SceneNode("Jet") { Position = place - Vector3.UnitY * bellLength, Turn = new Vector3(90, 0, 0) });
        Refer("mechFireBursts", jet.With(nameof(MechFireBurst), new JsonObject
        {
            ["isControlBurstLifeTime"] = true,
            ["minLifeTime"] = 0.05f,
            ["maxLifeTime"] = 0.15f,
            ["sizeDelta"] = 0.3f
        }).Reference);
    }

    /// <summary>Nine clips of standing, turning and walking, blended by "Turn" from 0 to 1 and "Walk" from -1 to 1, and the jump with its landing.</summary>
    private JsonObject AddController(LegsFile legs)
    {
        var gait = new Gait(legs);
        float speed = _tank.File.Engine.Speed / Conversions.KmhPerMetreASecond, seconds = 2 * legs.Stride / speed;
        var clips = new List<AnimationClip>();
        var blend = new JsonArray();
        foreach ((string pace, int walk) in new[] { ("Stand", 0), ("Walk", 1), ("Back", -1) })
        {
            foreach ((string way, int turn) in new[] { ("", 0), ("Left", -1), ("Right", 1) })
            {
                AnimationClip clip = gait.Walk(pace + way, _tank, speed * (walk < 0 ? -Gait.ReverseShare : walk), turn * legs.Turn, seconds);
                blend.Add(new JsonObject { ["clip"] = Keep(clip), ["at"] = new JsonArray((turn + 1) / 2f, walk) });
            }
        }

        JsonObject start = Keep(gait.Bend("JetStart", _tank, 0.7f, phase => (0, 0.22f * Noise.SmoothStep(0, 1, phase))));
        JsonObject land = Keep(gait.Bend("JetLand", _tank, 1, phase => (0.17f * Sin(Noise.SmoothStep(0.25f, 1, phase) * PI), 0.22f * (1 - Noise.SmoothStep(0, 0.3f, phase)))));
        string[] nodes = [Gait.MotionNode, "MainBody", "TurretSceneNode", .. _tank.Limbs.Select(limb => limb.Section.Name)];
        _bundle.Add(ClipFile, GlbWriter.Write(new GlbModel { Roots = [.. nodes.Select(name => new GlbNode(name))], Clips = clips }));

        var landing = new JsonObject { ["parameter"] = "JetLand", ["test"] = (int)AnimatorTest.IsOn };
        JsonArray states =
        [
            new JsonObject { ["name"] = "Walk", ["blend"] = blend, ["blendX"] = "Turn", ["blendY"] = "Walk" },
            State("JetStart", start, new JsonObject { ["to"] = "JetLand", ["conditions"] = new JsonArray(landing), ["duration"] = 0.1f }),
            State("JetLand", land, new JsonObject { ["to"] = "Walk", ["exitTime"] = 0.8f })
        ];
        return _bundle.Add("gait.json", new JsonObject
        {
            ["$type"] = nameof(AnimatorController),
            ["parameters"] = new JsonArray(
                new JsonObject { ["name"] = "Turn", ["value"] = 0.5f },
                new JsonObject { ["name"] = "Walk" },
                new JsonObject { ["name"] = "JetLand", ["kind"] = (int)AnimatorParameterKind.Trigger }),
            ["layers"] = new JsonArray(new JsonObject { ["states"] = states })
        });

        JsonObject Keep(AnimationClip clip)
        {
            clips.Add(clip);
            return new JsonObject { ["$ref"] = $"#{ClipFile}/{clip.Name}" };
        }

        static JsonObject State(string name, JsonObject clip, JsonObject wayOut) => new() { ["name"] = name, ["clip"] = clip, ["transitions"] = new JsonArray(wayOut) };
    }
}
