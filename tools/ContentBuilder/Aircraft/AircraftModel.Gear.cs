using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// The landing gear: its visible model, the sprung wheels that carry the aircraft, and the clips that retract both.
public sealed partial class AircraftModel
{
    private const string ClipFile = "gear.glb";

    /// <summary>Colliders of this name may touch the ground without a crash.</summary>
    private const string GearName = "LandingGear";

    private const float Travel = 0.45f, Sinking = 0.08f, Damping = 0.55f, Gravity = 9.81f;

    /// <summary>Braking force as a fraction of the weight. More would tip an aircraft with a tail wheel onto its nose.</summary>
    private const float Braking = 0.3f;

    /// <summary>Fraction of the retraction in which the leg folds, before it vanishes in its bay; and how long the retraction takes.</summary>
    private const float Folded = 0.85f, FoldSeconds = 3;

    /// <returns>The node of the gear's animator.</returns>
    private SceneNode AddGear()
    {
        SceneNode gear = _root.Add("Gear");
        foreach ((int number, Leg leg) in _frame.Legs.Index())
        {
            SceneNode strut = gear.Add($"Leg{number}", leg.Hinge), wheel = strut.Add("Wheel", leg.Axle - leg.Hinge);
            Show(strut, $"leg{number}", leg.Strut, Matrices.At(-leg.Hinge));
            Show(wheel, $"wheel{number}", leg.Wheel, Matrix4x4.Identity);
            AddWheel(gear.Add($"Spring{number}", leg.Axle), leg, wheel);
        }

        AnimationClip[] clips = [Clip("Down", 0, 0), Clip("GearUp", 0, 1), Clip(new FlightTextData().flyingAnimationName, 1, 1), Clip("GearDown", 1, 0)];
        _bundle.Add(ClipFile, GlbWriter.Write(new GlbModel { Roots = [.. gear.Children.Select(node => new GlbNode(node.Name))], Clips = [.. clips] }));
        string[] triggers = ["GearUp", "GearDown"];
        JsonObject controller = _bundle.Add("gear.json", new JsonObject
        {
            ["$type"] = nameof(AnimatorController),
            ["parameters"] = new JsonArray([.. triggers.Select(name => Values(new AnimatorParameter { Name = name, Kind = AnimatorParameterKind.Trigger }))]),
            ["layers"] = new JsonArray(new JsonObject
            {
                ["states"] = new JsonArray([.. clips.Select(clip => new JsonObject
                {
                    ["name"] = clip.Name,
                    ["clip"] = new JsonObject { ["$ref"] = $"#{ClipFile}/{clip.Name}" },

                    // Gear that is already down must not play its clip again.
                    ["transitions"] = new JsonArray([.. triggers.Select(trigger => On(trigger, clip.Name == "Down" && trigger == "GearDown" ? "Down" : trigger))])
                })])
            })
        });
        return gear.With(nameof(Animator), new JsonObject { ["controller"] = controller });

        JsonNode On(string trigger, string state) => Values(new AnimatorTransition { To = state, Duration = 0.4f, Conditions = [new AnimatorCondition { Parameter = trigger }] });
    }

    private void AddWheel(SceneNode node, Leg leg, SceneNode seen)
    {
        // The law of the lever distributes the weight between the foremost and the hindmost wheels.
        float front = _frame.Legs.Max(other => other.Axle.Z), rear = _frame.Legs.Min(other => other.Axle.Z);
        float share = (leg.Axle.Z > 0 ? -rear : front) / (front - rear) / _frame.Legs.Count(other => other.Axle.Z > 0 == leg.Axle.Z > 0);
        float load = _frame.File.Mass * Max(share, 0.1f), spring = load * Gravity / Sinking;
        SceneNode wheel = node.Add(GearName, Vector3.UnitY * (Travel - Sinking), SceneLayers.Wheel).With(nameof(WheelCollider), new JsonObject
        {
            ["radius"] = leg.File.Radius,
            ["suspensionDistance"] = Travel,
            ["forceAppPointDistance"] = -leg.Axle.Y * 0.8f,
            ["suspensionSpring"] = new JsonObject { ["spring"] = spring, ["damper"] = Damping * 2 * Sqrt(spring * load), ["targetPosition"] = 0 }
        });

        var fields = new JsonObject { [nameof(AbstractWheel.visualModel)] = seen.Reference, [nameof(AbstractWheel.alwaysSyncWheel)] = leg.File.Fold is null };
        if (leg.Steers)
            fields[nameof(SteerableNosewheel.Controller)] = Input(inverted: leg.Axle.Z < 0);
        else
            fields[nameof(WheelBrake.BrakeTorque)] = _frame.File.Mass * Gravity * Braking * leg.File.Radius / 2;
        wheel.With(leg.Steers ? nameof(SteerableNosewheel) : nameof(WheelBrake), fields);
        List(leg.Steers ? nameof(DynamicReferenceManager.steerableNosewheels) : nameof(DynamicReferenceManager.wheelBrakes), wheel);

        // This collider stops the spring's travel in a hard landing.
        node.Add(GearName, Vector3.UnitY * (Travel - Sinking), SceneLayers.VehicleRig).With(nameof(SphereCollider), new JsonObject { ["radius"] = leg.File.Radius * 0.9f });
    }

    /// <param name="from">0 is down, 1 is up.</param>
    private AnimationClip Clip(string name, float from, float to)
    {
        float seconds = from == to ? 0.1f : FoldSeconds;
        float[] times = Shapes.Range(0, seconds, from == to ? 1 : 20);
        Keyframes<T> Over<T>(Func<float, T> at) where T : struct => new(times, [.. times.Select(time => at(float.Lerp(from, to, time / seconds)))]);

        return new AnimationClip(name, seconds)
        {
            Nodes = [.. _frame.Legs.Index().Where(leg => leg.Item.File.Fold is not null).SelectMany(leg => Tracks(leg.Index, leg.Item))]
        };

        NodeTrack[] Tracks(int number, Leg leg)
        {
            Quaternion Fold(float up) => Quaternion.Slerp(Quaternion.Identity, Turn.Euler(leg.File.Fold!.Value * new Vector3(1, leg.Side, leg.Side)),
                Noise.SmoothStep(0, Folded, up));

            // The physical wheel follows the visible one, and then moves up into the fuselage, so that a belly landing touches the belly first.
            Vector3 Axle(float up) => Vector3.Lerp(leg.Hinge + Vector3.Transform(leg.Axle - leg.Hinge, Fold(up)), Vector3.UnitY * 0.2f, Noise.SmoothStep(Folded + 0.1f, 1, up));
            return
            [
                new NodeTrack($"Leg{number}") { Rotation = Over(Fold), Scale = Over(up => new Vector3(1 - 0.99f * Noise.SmoothStep(Folded - 0.05f, Folded + 0.1f, up))) },
                new NodeTrack($"Spring{number}") { Position = Over(Axle) }
            ];
        }
    }
}
