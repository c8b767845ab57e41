using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Parts that make an aircraft fly: control surfaces, wing sections and engines.
public sealed partial class AircraftModel
{
    private const int SectionsPerPanel = 3;

    /// <summary>Maximum pitch of a helicopter's thrust in degrees, and its height above the centre of mass in metres.</summary>
    private const float RotorTilt = 12, RotorLever = 4.5f;

    private readonly Dictionary<string, JsonObject> _records = [];
    private readonly Dictionary<ControlFile, SceneNode> _rightPanels = new(ReferenceEqualityComparer.Instance);

    private void AddSurface(MovingSurface surface)
    {
        SceneNode seen = _seen.Add(surface.Name, surface.Hinge);
        Show(seen, surface.Name, surface.Shape, Matrices.At(-surface.Hinge));

        // A positive angle lifts a right trailing edge, lowers a left one, and swings a rudder to the left.
        SceneNode part = _frame.File.HasWingSections ? AddPanel(surface) : _dynamics.Add(surface.Name);
        part.With(nameof(Wing), []).With(nameof(ControlSurface), new JsonObject
        {
            [nameof(ControlSurface.MaxDeflectionDegrees)] = surface.Kind switch { ControlKind.Flap => 38, ControlKind.Aileron => 24, _ => surface.Wing.File.Hinge == 0 ? 18 : 30 },
            [nameof(ControlSurface.Model)] = seen.Reference,
            [nameof(ControlSurface.ModelRotationAxis)] = SceneNode.Vector(surface.Axis),
            [nameof(ControlSurface.InputCurve)] = Values(AnimationCurve.Line(0, 0, 1, 1)),
            [nameof(ControlSurface.Controller)] = Input(inverted: surface.Kind == ControlKind.Rudder || surface.Kind != ControlKind.Aileron && surface.Side > 0)
        });
        List(surface.Kind switch
        {
            ControlKind.Flap => nameof(DynamicReferenceManager.WingCenterControls),
            ControlKind.Aileron => nameof(DynamicReferenceManager.WingOuterControls),
            ControlKind.Elevator => nameof(DynamicReferenceManager.HStabilatorControls),
            _ => nameof(DynamicReferenceManager.VStabilatorControls)
        }, part);
    }

    /// <summary>Adds the wing section that a control belongs to: the first one reaches to the root, the last one to the tip.</summary>
    private SceneNode AddPanel(MovingSurface surface)
    {
        WingShape wing = surface.Wing;
        float from = surface.File == wing.File.Controls[0] ? 0 : surface.File.From,
            to = surface.File == wing.File.Controls[^1] ? 1 - wing.File.Round * 0.25f / wing.Length : surface.File.To;
        Vector3 root = wing.At(from, 0.5f, 0), tip = wing.At(to, 0.5f, 0), across = (tip - root) with { Z = 0 };

        // The tailplane is set so that it produces no lift in cruise.
        float incidence = surface.Kind == ControlKind.Elevator ? FlightSolver.CruiseAngle : 0;
        SceneNode panel = _dynamics.Add(new SceneNode(surface.Name)
        {
            Position = (root + across / 2) * new Vector3(surface.Side, 1, 1),
            Turn = new Vector3(incidence, 0, surface.Side * Atan2(across.Y, across.X) / Matrices.Degree),
            Stretch = new Vector3(surface.Side * across.Length(), 1, wing.Chord(from))
        });
        panel.With(nameof(AeroWingComponent), new JsonObject
        {
            ["aeroWingSurface"] = new JsonObject
            {
                [nameof(AeroWingSurfaceData.airfoil)] = Record(_solver.Airfoil(carries: wing == _frame.Wings[0])),
                [nameof(AeroWingSurfaceData.sectionCount)] = SectionsPerPanel,
                [nameof(AeroWingSurfaceData.wingTipWidthZeroToOne)] = wing.Chord(to) / wing.Chord(from),
                [nameof(AeroWingSurfaceData.wingTipSweep)] = tip.Z - root.Z
            }
        });

        // A control also bends the air that flows over the wing ahead of it, so it counts for more than its share of the chord.
        float moving = Sqrt(1 - wing.File.Hinge);
        panel.With(nameof(AeroWingControlComponent), new JsonObject
        {
            ["wingControl"] = Values(new AeroWingControlData
            {
                rootHingeDistanceFromTrailingEdge = moving,
                tipHingeDistanceFromTrailingEdge = moving,
                affectedSections = [.. Enumerable.Repeat(true, SectionsPerPanel)]
            })
        });
        if (!_rightPanels.TryAdd(surface.File, panel))
            panel.With(nameof(MirrorAeroWingComponent), new JsonObject { [nameof(MirrorAeroWingComponent.targetWing)] = _rightPanels[surface.File].Reference });
        return panel;
    }

    private void AddEngines()
    {
        bool isHelicopter = _frame.File.IsHelicopter;
        SceneNode? head = isHelicopter ? AddRotorHead() : null;
        foreach ((int number, PowerPlant engine) in _frame.Engines.Index())
        {
            var fields = new JsonObject
            {
                [nameof(Core.Engine.IdleRPM)] = isHelicopter ? 150 : 500,
                [nameof(Core.Engine.MaxRPM)] = isHelicopter ? 250 : 2700,
                [nameof(Core.Engine.RPMToUseFastProp)] = isHelicopter ? 110 : 350,
                [nameof(Core.Engine.ForceAtMaxRPM)] = _solver.Thrust(engine.File),
                [nameof(Core.Engine.PercentageForceAppliedVSAirspeedKTS)] = Values(_solver.ThrustCurve()),
                [nameof(Core.Engine.moduleGuid)] = AircraftModulePlacer.EngineGuid(number),
                [nameof(Core.Engine.engineSoundData)] = Record(Sounds.Aircraft(isHelicopter ? "turboshaft" : _frame.File.IsJet ? "jet" : "piston"))
            };
            if (isHelicopter)
                fields[nameof(Core.Engine.rotorSoundData)] = Record(Sounds.Aircraft(number == 0 ? "rotor" : "tail-rotor"));
            if (engine.File.Propeller is { } propeller)
                AddPropeller(engine, propeller, fields);

            // An aeroplane's thrust acts at the height of its centre of mass, so that it causes no pitching moment.
            SceneNode node = head?.Add(new SceneNode(engine.Name) { Turn = new Vector3(-90, 0, 0) }) ?? _dynamics.Add(engine.Name, engine.At with { Y = 0 });
            List(nameof(DynamicReferenceManager.Engines), node.With(nameof(Core.Engine), fields));
        }
    }

    private SceneNode AddRotorHead()
    {
        // A helicopter rolls far more easily than it pitches.
        SceneNode head = _dynamics.Add("RotorHead", Vector3.UnitY * RotorLever).With(nameof(RotationControl), new JsonObject
        {
            [nameof(RotationControl.pitchControl)] = SceneNode.Vector(Vector3.UnitX),
            [nameof(RotationControl.rollControl)] = SceneNode.Vector(-Vector3.UnitZ * 0.5f),
            [nameof(RotationControl.maxAngle)] = RotorTilt
        });
        List(nameof(DynamicReferenceManager.rotationControls), head);
        List(nameof(DynamicReferenceManager.tailRotors), _dynamics.Add("TailRotor").With(nameof(TailRotor), new JsonObject
        {
            [nameof(TailRotor.maxAngularVelocity)] = _frame.File.Flight.Turn * 2,
            [nameof(TailRotor.steerTorque)] = _frame.File.Flight.Turn * Matrices.Degree * 4
        }));
        return head;
    }

    private void AddPropeller(PowerPlant engine, PropellerFile file, JsonObject fields)
    {
        SceneNode pivot = _seen.Add(new SceneNode($"{engine.Name}Shaft") { Position = engine.HubAt, Turn = Turn.Angles(engine.HubTurn) }).Add("Pivot");
        Show(pivot.Add("Hub"), $"{engine.Name}-hub", engine.Hub!, Matrix4x4.Identity);

        // The game's engine component shows and hides the blades and the disc, so neither has levels of detail.
        string name = $"{engine.Name}-blades";
        SceneNode blades = AddRenderer(pivot.Add("Blades"), name, MeshMaker.Make(name, engine.Blades!, 0, _atlas.UvOf, Matrix4x4.Identity)!, _paint);
        SceneNode disc = ShowClear(pivot.Add(new SceneNode("Disc") { IsActive = false }), Disc($"{engine.Name}-disc", file.Radius),
            new Color(0.06f, 0.06f, 0.06f), smoothness: 0.2f, Blur(file.Blades));
        fields[nameof(Core.Engine.AnimatedPropellerPivot)] = pivot.Reference;
        fields[nameof(Core.Engine.SlowPropeller)] = blades.Reference;
        fields[nameof(Core.Engine.FastPropeller)] = disc.Reference;
        fields[nameof(Core.Engine.isShowSlowPropellerInFastRpm)] = file.Axis is { Y: > 0 };
    }

    private static Mesh Disc(string name, float radius)
    {
        var disc = new PlainModel();
        foreach (int side in (int[])[1, -1])
            disc.Sheet(24, 1, (turn, outward) => Place(new Vector2(Cos(turn * Tau), Sin(turn * Tau)) * outward, side));
        return disc.ToMesh(name);

        (Vector3, Vector3, Vector2) Place(Vector2 at, int side) => (new Vector3(at * radius, 0), Vector3.UnitZ * side, at / 2 + new Vector2(0.5f));
    }

    /// <summary>A haze that has a denser sector for each blade, and fades towards the rim.</summary>
    private static Texture Blur(int blades)
    {
        const int size = 128;
        return TextureCompressor.Colour("blur", Picture.Of(size, size, (x, y) =>
        {
            Vector2 at = new Vector2(x + 0.5f, y + 0.5f) / size * 2 - Vector2.One;
            float swept = Pow(0.5f + 0.5f * Cos(blades * Atan2(at.Y, at.X)), 2), outward = at.Length();
            return new Vector4(1, 1, 1, (0.04f + 0.11f * swept) * (1.3f - 0.6f * outward) * (1 - Noise.SmoothStep(0.92f, 0.99f, outward)));
        }));
    }

    private static JsonObject Input(bool inverted) => new() { [nameof(InputController.Invert)] = inverted };

    /// <summary>Reference to a record, which several parts may share.</summary>
    private JsonNode Record(RecordAsset record)
    {
        if (!_records.TryGetValue(record.Name, out JsonObject? reference))
            _records[record.Name] = reference = _bundle.Add($"{record.Name}.json", RecordJson.WriteBytes(record));
        return reference.DeepClone();
    }
}
