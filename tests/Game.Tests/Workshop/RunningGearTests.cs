/*
 * Builds the configurable running gear from its record of values and checks the resulting wheels,
 * track nodes, tyres and drive parameters. Place supplies the three objects that the tests share:
 * the part's data, a fresh instance of its model and a default record. A test changes the record,
 * lets AsyncApplyDualWheels apply it to the model while the game runs, and then inspects the
 * model. GetTrackParameter turns the same record, attached to a rule, into the figures for
 * driving.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>The running gear that players configure by numbers, from the game's own package.</summary>
public sealed class RunningGearTests
{
    private const string Chassis = "5e1f7c52-3a0d-4b7e-9c14-8a26d1b0f3c1";

    [Fact]
    public void Wheels_and_belts_stand_where_the_figures_say()
    {
        using var field = new TestField();
        (DIYProceduralTrackData part, DIYProceduralTrackReference gear, DIYUserCustomizeProceduralTrackProperty values) = Place(field.Game);
        // The track spacing is changed on a copy, not on the record that came from DIYDataManager.
        part = part.Copy();
        part.trackSpacing = 1.5f;
        gear.RoadWheelStartPoint!.Transform.LocalPosition = new Vector3(0, 0, 2);
        Set(values.roadWheelInterval, 0.2f);
        Build(isPreview: false);
        // Centres lie 0.88 apart: twice the radius of 0.34 plus the interval of 0.2. From the
        // start point at 2, this gives 1.12, 0.24 and so on, and the wheels stand at the height of
        // their radius.
        AssertStations(1.5f, 0.34f, 2, 1.12f, 0.24f, -0.64f, -1.52f);
        Assert.Equal(5 + 5 + 5 + 5, gear.GetTrackNodes().Count);
        Assert.Equal(0.05f, gear.GetTrackNodes()[0].rightNode.Y, 1e-4f);
        // The left side is the right side mirrored in X, for the nodes as for the wheels, whose
        // models are flipped by a negative scale. AssertStations can therefore look at the right
        // side alone.
        Assert.Equal(gear.GetTrackNodes()[3].rightNode * new Vector3(-1, 1, 1), gear.GetTrackNodes()[3].leftNode);
        Assert.Equal(-1, gear.GetLeftWheels()[0].LocalScale.X);

        // The wheels stand in pairs. By default, the gap within a pair is larger than that between two pairs.
        values.roadWheelNumber.SetValue(6);
        values.roadWheelGroup.SetValue(true);
        Build(isPreview: false);
        // The distances alternate between 1.18 and 0.88. Less the wheel's diameter of 0.68, that
        // leaves a gap of 0.5 within a pair and 0.2 between pairs.
        AssertStations(1.5f, 0.34f, 2, 2 - 1.18f, 2 - 2.06f, 2 - 3.24f, 2 - 4.12f, 2 - 5.3f);

        // A vehicle with tyres only. Without track nodes, the drive makes no belt.
        values.trackEnable.SetValue(false);
        values.centerOfGravityForward.SetValue(0.7f);
        values.tireProperties.Add(new TireProperty());
        Build(isPreview: true);
        Assert.Empty(gear.GetLeftWheels());
        Assert.Empty(gear.GetVehicleTrackData()!.trackNodes);
        Assert.Equal(0.7f, gear.CenterOfGravity!.Transform.LocalPosition.Z);
        var rule = new DIYUserDefined.Rule { itemGuid = Chassis };
        rule.SetCustomProperties(values);
        // Called twice on purpose: the second call must replace the steering wheel of the first,
        // so that a single SteerWheel child is left once the game has run on.
        gear.GetSteerableWheels(rule, part.GetTrackParameter(rule, gear).TankWheelCollider!);
        SteerableWheel tire = Assert.Single(gear.GetSteerableWheels(rule, part.GetTrackParameter(rule, gear).TankWheelCollider!));
        field.Game.Run(0.1f);
        Assert.Same(tire.steerData.wheelCollider, Assert.Single(gear.VehicleDynamics!.Children, static child => child.Object.Name.StartsWith("SteerWheel", StringComparison.Ordinal)).Object);
        // One tyre record yields a left and a right wheel, both listed under one steered collider
        // by their paths below the gear.
        Assert.Equal(["VehicleDynamics/Tire_Left_0", "VehicleDynamics/Tire_Right_0"], tire.wheels);
        Assert.Equal(new Vector3(-1.5f, 0.3f, 4), gear.VehicleDynamics!.Children.First(static child => child.Object.Name == "Tire_Left_0").LocalPosition);
        Assert.Empty(field.Game.Errors);

        // Uses the variable part as it stands at the call, which is the copy made above.
        void Build(bool isPreview) => field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreview));

        void AssertStations(float x, float y, params float[] places)
        {
            // The lengths are compared first, because Zip stops at the shorter sequence and would
            // hide a missing wheel.
            Assert.Equal(places.Length, gear.GetRightWheels().Length);
            foreach ((Transform wheel, float z) in gear.GetRightWheels().Zip(places))
                Assert.True((wheel.LocalPosition - new Vector3(x, y, z)).Length() < 1e-4f, $"{wheel.LocalPosition} instead of {z}");
        }
    }

    [Fact]
    public void Builds_follow_each_other_without_leaving_anything()
    {
        using var field = new TestField();
        (DIYProceduralTrackData part, DIYProceduralTrackReference gear, DIYUserCustomizeProceduralTrackProperty values) = Place(field.Game);

        // Two calls at once: the second one waits for the models of the first.
        Task first = part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true);
        field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true));
        // Only the second task was awaited, so this shows that it did not finish ahead of the
        // first.
        Assert.True(first.IsCompletedSuccessfully);
        field.Game.Run(seconds: 0.1f);
        // The baseline for the comparison after the rebuilds; a rebuild that left old objects
        // behind would raise the count.
        int objects = gear.VehicleDynamics!.Children.Count;
        Assert.Equal(2, Count("SplineTrack"));

        // The name marks the object. If it survives a build, the wheel was adjusted in place, as
        // for a new radius; if it is gone, the wheel was made anew.
        Wheel(0).Name = "the same";
        values.roadWheelRadius.SetValue(0.4f);
        field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true));
        Assert.Equal("the same", Wheel(0).Name);

        // Each of these choices rebuilds the wheels, even the one that only changes their arms.
        foreach (IntClampToggleableProperty choice in (IntClampToggleableProperty[])[values.roadWheelMountPresetIndex, values.sprocketWheelPresetIndex])
        {
            Wheel(0).Name = "old";
            choice.SetValue(1);
            field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true));
            Assert.NotEqual("old", Wheel(0).Name);
        }

        field.Game.Run(seconds: 0.1f);
        Assert.Equal(objects, gear.VehicleDynamics.Children.Count);
        Assert.Equal(2, Count("SplineTrack"));

        // A design from another player may contain any value.
        (values.tirePresetIndex.value, values.trackPresetIndex.value, values.roadWheelNumber.value, values.roadWheelPerAxle.value) = (99, -3, 1_000_000, 1_000_000);
        values.roadWheelGroup.SetValue(true);
        // Writing to value passes by the limits of SetValue, so the build itself has to cope with
        // a group of zero wheels, odd preset indexes and a million wheels.
        values.roadWheelGroupNumber.value = 0;
        field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: false));
        // The million is cut down to 32 wheels on this side.
        Assert.Equal(32, gear.GetLeftWheels().Length);
        Assert.Empty(field.Game.Errors);

        // Looks the wheel up again at each call, since a build may have replaced the object.
        SceneObject Wheel(int number) => gear.GetLeftWheels()[number].Object;
        int Count(string name) => gear.VehicleDynamics!.Children.Count(child => child.Object.Name == name);
    }

    [Fact]
    public void What_the_player_switches_on_drives_the_vehicle()
    {
        using var field = new TestField();
        (DIYProceduralTrackData part, DIYProceduralTrackReference gear, DIYUserCustomizeProceduralTrackProperty values) = Place(field.Game);
        var rule = new DIYUserDefined.Rule { itemGuid = Chassis };
        TankControllerParameter untouched = part.GetTrackParameter(rule, gear);
        // The drive gets its own parameter object, so a player's values do not spill over into the
        // part's defaults.
        Assert.NotSame(part.tankControllerParameter, untouched);
        Assert.Equal(part.tankControllerParameter.maxSpeed, untouched.maxSpeed);

        // The torque is set but not switched on, so the drive below must still have the default.
        values.engineTorque.SetValue(1);
        values.maxSpeed.SetValue(20);
        values.maxSpeed.isEnabled = values.mass.isEnabled = true;
        values.mass.SetValue(49501.5f);
        rule.SetCustomProperties(values);
        TankControllerParameter drive = part.GetTrackParameter(rule, gear);
        // The mass is rounded to a whole number: 49501.5 becomes 49502, where cutting off the
        // fraction would give 49501.
        Assert.Equal((20f, 49502, untouched.engineTorque), (drive.maxSpeed, drive.Mass, drive.engineTorque));

        // Untouched values keep the part's defaults.
        WheelCollider before = untouched.TankWheelCollider!.Get<WheelCollider>()!, after = drive.TankWheelCollider!.Get<WheelCollider>()!;
        Assert.Equal((before.Radius, before.SuspensionSpring, before.SidewaysFriction, before.Center), (after.Radius, after.SuspensionSpring, after.SidewaysFriction, after.Center));

        for (int i = 0; i < 8; i++)
            values.tireProperties.Add(new TireProperty { radius = { value = i } });
        // With tracks, five tyres are allowed. The first ones go, so of the radii 0 to 7 only 3 to
        // 7 remain, and the flag reports that the list was changed.
        values.PostCheckProperties(new VehicleDIYInspectorProperty(), out bool isRefreshed);
        Assert.True(isRefreshed);
        Assert.Equal([3, 4, 5, 6, 7], values.tireProperties.Select(static tire => tire.radius.value));

        // Without tracks there are no road wheels either.
        values.trackEnable.SetValue(false);
        values.tireProperties.AddRange([new TireProperty(), new TireProperty()]);
        values.PostCheckProperties(new VehicleDIYInspectorProperty(), out isRefreshed);
        // Five tyres plus two make seven, and without tracks the list stays as it is.
        Assert.Equal((false, 7), (isRefreshed, values.tireProperties.Count));
        Assert.DoesNotContain(values.GetEditableFields(isAllFields: true), name => values.GetField(name) is null);
    }

    [Fact]
    public void It_is_seen_with_its_belts()
    {
        using var field = new DrawnField(640, 360);
        (DIYProceduralTrackData part, DIYProceduralTrackReference gear, DIYUserCustomizeProceduralTrackProperty values) = Place(field.Game);
        field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true));
        int dark = DarkPixels("gear");
        values.trackEnable.SetValue(false);
        field.Game.RunUntilCompleted(part.AsyncApplyDualWheels(values, gear, isPreviewTrack: true));
        int without = DarkPixels("gear-off");
        // The picture has 230,400 pixels, so the belts must darken more than about 2 percent of
        // it.
        Assert.True(dark > without + 5000, $"{dark} dark pixels with the belts, {without} without");

        int DarkPixels(string name)
        {
            field.Game.Run(seconds: 0.2f);
            PixelBlock picture = field.Look(new Vector3(6, 2.4f, 6), new Vector3(0, 0.6f, 0), name);
            // A pixel takes four bytes, of which the first three are summed. Three times 60 counts
            // as dark, three times 70 does not.
            return Enumerable.Range(0, picture.Pixels.Length / 4).Count(i => picture.Pixels[i * 4] + picture.Pixels[i * 4 + 1] + picture.Pixels[i * 4 + 2] < 200);
        }
    }

    private static (DIYProceduralTrackData, DIYProceduralTrackReference, DIYUserCustomizeProceduralTrackProperty) Place(HeadlessGame game)
    {
        // The part can be fetched only after the game has loaded its data, which happens while it
        // runs.
        game.RunUntil(static () => DIYDataManager.Instance.HasGuid(Chassis), atMostSeconds: 30);
        var part = (DIYProceduralTrackData)DIYDataManager.Instance.GetData(Chassis)!;
        Task<SceneObject?> loading = SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(part.ABLoadUri);
        game.RunUntilCompleted(loading);
        // The tests move and rename objects, so they work on an instance and not on the loaded
        // asset.
        SceneObject model = Scene.Instantiate(loading.GetAwaiter().GetResult()!);
        return (part, model.Get<DIYProceduralTrackReference>()!, (DIYUserCustomizeProceduralTrackProperty)part.CreateDefaultProperty());
    }

    /// <summary>
    /// Sets the switch along with the number, since SetValue alone does not turn it on.
    /// </summary>
    private static void Set(FloatClampToggleableProperty value, float to)
    {
        value.SetValue(to);
        value.isEnabled = true;
    }
}
