using Avalonia.Media;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core.Data;

/// <summary>
/// The player's values for a running gear: wheels, return rollers, mounts, belts, tyres and drive.
/// Most apply even if they are switched off.
/// </summary>
public sealed partial class DIYUserCustomizeProceduralTrackProperty : DIYUserCustomizeBaseProperty, ITrackHullProperty
{
    /// <summary>Maximum number of tyres and road wheels together that the player can set, on each side.</summary>
    public const int MAX_WHEEL_COUNT = 10;

    public HelpBoxProperty help = HelpBoxProperty.ForManual("TrackHelp", "/manual/workshop/tracks.html");
    public DisplayTitleLabelProperty HelpTitleLabel = new("TrackHullRequirement", true) { textColor = new Color(1, 0, 0), fontStyle = FontWeight.Bold };

    public DisplayTitleLabelProperty TireTitleLabel = new("Tire", true);

    /// <summary>Index among the presets for road wheels, whose models tyres use.</summary>
    public IntClampToggleableProperty tirePresetIndex = new();
    public List<TireProperty> tireProperties = [];

    /// <summary>Whether the running gear has tracks. If off, it has only tyres.</summary>
    public ToggleProperty trackEnable = new(true);

    public DisplayTitleLabelProperty RoadWheelTitleLabel = new("RoadWheel", true);
    public IntClampToggleableProperty roadWheelPresetIndex = new();
    public FloatClampToggleableProperty roadWheelRadius = new(0.34f);
    public FloatClampToggleableProperty roadWheelWidth = new(0.14f);

    /// <summary>
    /// Gap between road wheels in metres. Like the other intervals, the offsets of wheels and
    /// <see cref="trackSpacing"/>, it applies only if it is switched on; otherwise the part's own value does.
    /// </summary>
    public FloatClampToggleableProperty roadWheelInterval = new(0.2f);
    public IntClampToggleableProperty roadWheelNumber = new(5);
    public FloatClampToggleableProperty roadWheelForward = new();
    public FloatClampToggleableProperty roadWheelOffset = new();

    /// <summary>Number of wheels side by side.</summary>
    public IntClampToggleableProperty roadWheelPerAxle = new(1);
    public FloatClampToggleableProperty roadWheelSpacingOnAxle = new(0.15f);
    public IntClampToggleableProperty roadWheelMountPresetIndex = new();
    public ToggleProperty roadWheelMountEnable = new(true);
    public FloatClampToggleableProperty roadWheelMountForward = new();
    public FloatClampToggleableProperty roadWheelMountHeight = new();
    public FloatClampToggleableProperty roadWheelMountOffset = new();

    public DisplayTitleLabelProperty RoadWheelGroupTitleLabel = new("RoadWheelGroup", true);

    /// <summary>Arranges the road wheels in groups. <see cref="roadWheelInterval"/> then applies between the groups.</summary>
    public ToggleProperty roadWheelGroup = new();
    public IntClampToggleableProperty roadWheelGroupNumber = new(2);
    public FloatClampToggleableProperty roadWheelGroupSpacing = new(0.5f);

    public DisplayTitleLabelProperty InterleaveTitleLabel = new("Interleave", true);

    /// <summary>Moves every other road wheel outwards, so that neighbouring wheels can overlap.</summary>
    public ToggleProperty roadWheelInterleaved = new();
    public FloatToggleableProperty roadWheelInterleaveOverlap = new(0.1f);
    public ToggleProperty roadWheelOddWheelInterleave = new();

    public DisplayTitleLabelProperty SupportWheelTitleLabel = new("SupportWheel", true);
    public ToggleProperty enableSupportWheel = new(true);
    public IntClampToggleableProperty supportWheelPresetIndex = new();
    public FloatClampToggleableProperty supportWheelRadius = new(0.15f);
    public FloatClampToggleableProperty supportWheelWidth = new(0.1f);
    public FloatClampToggleableProperty supportWheelInterval = new(0.2f);
    public IntClampToggleableProperty supportWheelNumber = new(5);
    public FloatClampToggleableProperty supportWheelForward = new();
    public FloatClampToggleableProperty supportWheelHeight = new();
    public FloatClampToggleableProperty supportWheelOffset = new();
    public IntClampToggleableProperty supportWheelPerAxle = new(1);
    public FloatClampToggleableProperty supportWheelSpacingOnAxle = new(0.15f);
    public ToggleProperty supportWheelMountEnable = new(true);
    public IntClampToggleableProperty supportWheelMountPresetIndex = new();
    public FloatClampToggleableProperty supportWheelMountScale = new(1);

    public DisplayTitleLabelProperty SprocketWheelTitleLabel = new("SprocketWheel", true);

    /// <summary>If off, the sprocket is at the rear.</summary>
    public ToggleProperty sprocketWheelFront = new();
    public IntClampToggleableProperty sprocketWheelPresetIndex = new();
    public FloatClampToggleableProperty sprocketWheelRadius = new(0.4f);
    public FloatClampToggleableProperty sprocketWheelWidth = new(0.2f);
    public FloatClampToggleableProperty sprocketWheelForward = new();
    public FloatClampToggleableProperty sprocketWheelHeight = new();
    public FloatClampToggleableProperty sprocketWheelOffset = new();
    public ToggleProperty sprocketWheelMountEnable = new(true);
    public IntClampToggleableProperty sprocketWheelMountPresetIndex = new();
    public FloatClampToggleableProperty sprocketWheelMountScale = new(1);

    public DisplayTitleLabelProperty IdlerWheelTitleLabel = new("IdlerWheel", true);
    public IntClampToggleableProperty idlerWheelPresetIndex = new();
    public FloatClampToggleableProperty idlerWheelRadius = new(0.3f);
    public FloatClampToggleableProperty idlerWheelWidth = new(0.2f);
    public FloatClampToggleableProperty idlerWheelForward = new();
    public FloatClampToggleableProperty idlerWheelHeight = new();
    public FloatClampToggleableProperty idlerWheelOffset = new();
    public IntClampToggleableProperty idlerWheelPerAxle = new(2);
    public FloatClampToggleableProperty idlerWheelSpacingOnAxle = new(0.1f);
    public ToggleProperty idlerWheelMountEnable = new(true);
    public IntClampToggleableProperty idlerWheelMountPresetIndex = new();
    public FloatClampToggleableProperty idlerWheelMountScale = new(1);

    public DisplayTitleLabelProperty TrackTitleLabel = new("Track", true);
    public IntClampToggleableProperty trackPresetIndex = new();

    /// <summary>Distance of the belts from the centre of the vehicle.</summary>
    public FloatClampToggleableProperty trackSpacing = new(1.5f);
    public FloatClampToggleableProperty trackWidthScale = new(1);
    public FloatClampToggleableProperty trackThicknessScale = new(1);

    /// <summary>Scales the links in length, and the distance between them.</summary>
    public FloatClampToggleableProperty trackLengthScale = new(1);

    /// <summary>
    /// Factors for the angles at which the belt bends around the wheels at both ends: "In" for their lower half, "Out" for the upper one.
    /// </summary>
    public FloatClampToggleableProperty frontInCurve = new(1);
    public FloatClampToggleableProperty frontOutCurve = new(1);
    public FloatClampToggleableProperty rearInCurve = new(1);
    public FloatClampToggleableProperty rearOutCurve = new(1);

    public DisplayTitleLabelProperty HullTitleLabel = new("Hull", true);
    public FloatClampToggleableProperty centerOfGravityHeight = new(0.5f);
    public FloatClampToggleableProperty centerOfGravityForward = new();

    /// <summary>Mass of the vehicle in kilograms. Like the values of the engine, it applies only if it is switched on.</summary>
    public FloatClampToggleableProperty mass = new(49500);

    public DisplayTitleLabelProperty EngineTitleLabel = new("Engine", true);
    public FloatToggleableProperty engineTorque = new(3500);
    public FloatToggleableProperty reversingEngineTorque = new(3500);
    public FloatToggleableProperty brakeTorque = new(25000);
    public FloatToggleableProperty maxSpeed = new(60);
    public FloatToggleableProperty minSpeed = new(15);
    public FloatToggleableProperty steerTorque = new(5);
    public FloatToggleableProperty maxAngularVelocity = new(35);

    public DisplayTitleLabelProperty SuspensionTitleLabel = new("Suspension", true);
    public FloatClampToggleableProperty suspensionDistance = new(0.28f);
    public FloatToggleableProperty forceAppPointDistance = new(0.6f);
    public IntClampToggleableProperty suspensionSpring = new(255000);
    public IntClampToggleableProperty suspensionDamper = new(14500);
    public FloatClampToggleableProperty suspensionTargetPosition = new(0.3f);
    public Vector3Property wheelCenter = new();

    public DisplayTitleLabelProperty FrictionTitleLabel = new("Friction", true);
    public FloatClampToggleableProperty forwardExtremumSlip = new(1);
    public FloatClampToggleableProperty forwardExtremumValue = new(1);
    public FloatClampToggleableProperty forwardAsymptoteSlip = new(1);
    public FloatClampToggleableProperty forwardAsymptoteValue = new(1);
    public FloatClampToggleableProperty forwardStiffness = new(1.5f);
    public FloatClampToggleableProperty sidewaysExtremumSlip = new(1.2f);
    public FloatClampToggleableProperty sidewaysExtremumValue = new(1.2f);
    public FloatClampToggleableProperty sidewaysAsymptoteSlip = new(1);
    public FloatClampToggleableProperty sidewaysAsymptoteValue = new(1);
    public FloatClampToggleableProperty sidewaysStiffness = new(4);

    public DIYUserCustomizeProceduralTrackProperty(DIYProceduralTrackData part)
    {
        tirePresetIndex.SetRange(0, part.RoadWheelPresets.Length - 1, true);
        roadWheelPresetIndex.SetRange(0, part.RoadWheelPresets.Length - 1, true);
        roadWheelMountPresetIndex.SetRange(0, part.RoadMountPresets.Length - 1, true);
        supportWheelPresetIndex.SetRange(0, part.SupportWheelPresets.Length - 1, true);
        supportWheelMountPresetIndex.SetRange(0, part.SupportMountPresets.Length - 1, true);
        sprocketWheelPresetIndex.SetRange(0, part.SprocketWheelPresets.Length - 1, true);
        sprocketWheelMountPresetIndex.SetRange(0, part.SprocketMountPresets.Length - 1, true);
        idlerWheelPresetIndex.SetRange(0, part.IdlerWheelPresets.Length - 1, true);
        idlerWheelMountPresetIndex.SetRange(0, part.IdlerMountPresets.Length - 1, true);
        trackPresetIndex.SetRange(0, part.TrackPresets.Length - 1, true);
        mass.SetValue(part.tankControllerParameter.Mass);
        trackEnable.refreshOnChanged = roadWheelGroup.refreshOnChanged = roadWheelInterleaved.refreshOnChanged = true;
    }

    public override bool IgnoresToggles => true;

    public FloatToggleableProperty GetEngineTorque() => engineTorque;
    public FloatToggleableProperty GetReversingEngineTorque() => reversingEngineTorque;
    public FloatToggleableProperty GetBrakeTorque() => brakeTorque;
    public FloatToggleableProperty GetMaxSpeed() => maxSpeed;
    public FloatToggleableProperty GetMinSpeed() => minSpeed;
    public FloatToggleableProperty GetSteerTorque() => steerTorque;
    public FloatToggleableProperty GetMaxAngularVelocity() => maxAngularVelocity;

    public bool TryGetMass(out int mass)
    {
        mass = this.mass.isEnabled ? (int)MathF.Round(this.mass.GetValue()) : 0;
        return this.mass.isEnabled;
    }
}
