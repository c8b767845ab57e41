/*
 * Decides which running gear values the inspector offers and how far the player can move them. The
 * limits for the preset indices come from the constructor, since they depend on the part; the
 * fixed limits are set here. The field list depends on the current toggles and on how many presets
 * there are, so it has to be built again when one of those toggles changes. A separate check keeps
 * hand-placed tyres and road wheels within one shared limit by shortening the tyre list itself.
 */
namespace Vantrel.Core.Data;

/// <summary>The running gear's fields in the inspector, and their limits.</summary>
public sealed partial class DIYUserCustomizeProceduralTrackProperty
{
    /// <summary>
    /// Sets limits only, not values. Floats go through the static helper below, while whole numbers
    /// call their own three-argument SetRange.
    /// </summary>
    public override void SetPropertyInfos()
    {
        base.SetPropertyInfos();
        // Tyres set the same limits in their constructor, so one that joins the list after this
        // call has them too.
        foreach (TireProperty tire in tireProperties)
            tire.SetPropertyInfos();

        SetRange(0.1f, 1.5f, roadWheelRadius);
        SetRange(0, 5, roadWheelInterval, roadWheelGroupSpacing, supportWheelRadius, supportWheelInterval, sprocketWheelRadius, idlerWheelRadius, trackWidthScale);
        SetRange(-20, 20, roadWheelForward, supportWheelForward, supportWheelHeight, sprocketWheelForward, sprocketWheelHeight, idlerWheelForward, idlerWheelHeight);
        SetRange(0.1f, 10, trackSpacing);
        // The length scale also multiplies the distance between links, so its minimum above zero
        // keeps that distance from shrinking to nothing.
        SetRange(0.25f, 5, trackThicknessScale, trackLengthScale);
        // These are factors for bend angles: 0 removes the bend, 1 leaves it as it is, and 1.5
        // makes it half as large again.
        SetRange(0, 1.5f, frontInCurve, frontOutCurve, rearInCurve, rearOutCurve);
        SetRange(0.1f, 50, suspensionDistance, suspensionTargetPosition);
        SetRange(0.1f, 50, forwardExtremumSlip, forwardExtremumValue, forwardAsymptoteSlip, forwardAsymptoteValue, forwardStiffness);
        SetRange(0.1f, 50, sidewaysExtremumSlip, sidewaysExtremumValue, sidewaysAsymptoteSlip, sidewaysAsymptoteValue, sidewaysStiffness);
        // Road wheels alone may use up the whole shared limit. With 10 of them and tracks on,
        // PostCheckProperties removes every tyre.
        roadWheelNumber.SetRange(2, MAX_WHEEL_COUNT, false);
        roadWheelGroupNumber.SetRange(2, MAX_WHEEL_COUNT, false);
        // Support wheels do not count towards MAX_WHEEL_COUNT, so their limit can be higher.
        supportWheelNumber.SetRange(1, 20, false);
        suspensionSpring.SetRange(0, int.MaxValue, false);
        suspensionDamper.SetRange(0, int.MaxValue, false);
    }

    /// <summary>Drops the oldest tyres if there are too many wheels.</summary>
    public override void PostCheckProperties(VehicleDIYInspectorProperty inspectorProperty, out bool forceRefreshProperties)
    {
        base.PostCheckProperties(inspectorProperty, out forceRefreshProperties);
        // Without tracks the road wheels count as 0, which leaves the whole limit to the tyres.
        int roadWheels = trackEnable.isEnabled ? roadWheelNumber.GetValue() : 0;
        // With 7 tyres and 5 road wheels, 7 + 5 - 10 = 2 tyres are too many. The outer minimum
        // keeps the result within the list, as RemoveRange throws if asked for more than there
        // are.
        int excess = Math.Min(tireProperties.Count + roadWheels - MAX_WHEEL_COUNT, tireProperties.Count);
        // Leaves forceRefreshProperties as the base class set it.
        if (excess <= 0)
            return;

        // New tyres at the end of the list survive, because removal starts at index 0.
        tireProperties.RemoveRange(0, excess);
        GameDialog.ShowToast(LocalizationManager.Format("WheelCountLimitations", MAX_WHEEL_COUNT));
        forceRefreshProperties = true;
    }

    /// <summary>
    /// Returns field names in order, with each title label ahead of its section. With isAllFields,
    /// sections that are switched off are included, but preset fields without a choice are still
    /// left out.
    /// </summary>
    public override List<string> GetEditableFields(bool isAllFields)
    {
        List<string> fields =
        [
            nameof(help), nameof(HelpTitleLabel), .. base.GetEditableFields(isAllFields),
            nameof(TireTitleLabel), nameof(tirePresetIndex), nameof(tireProperties), nameof(trackEnable)
        ];
        // The three toggles that decide about fields, here and in AddTrackFields, have
        // refreshOnChanged set in the constructor. Another toggle that hides fields needs it as
        // well.
        if (trackEnable.isEnabled || isAllFields)
            AddTrackFields(fields, isAllFields);

        // Hull, engine, suspension and friction are listed with or without tracks, since a vehicle
        // on tyres alone has them too.
        fields.AddRange(
        [
            nameof(HullTitleLabel), nameof(centerOfGravityHeight), nameof(centerOfGravityForward), nameof(mass),
            nameof(EngineTitleLabel), nameof(engineTorque), nameof(reversingEngineTorque), nameof(brakeTorque), nameof(maxSpeed), nameof(minSpeed),
            nameof(steerTorque), nameof(maxAngularVelocity),
            nameof(SuspensionTitleLabel), nameof(suspensionDistance), nameof(forceAppPointDistance), nameof(suspensionSpring), nameof(suspensionDamper),
            nameof(suspensionTargetPosition), nameof(wheelCenter),
            nameof(FrictionTitleLabel), nameof(forwardExtremumSlip), nameof(forwardExtremumValue), nameof(forwardAsymptoteSlip), nameof(forwardAsymptoteValue),
            nameof(forwardStiffness), nameof(sidewaysExtremumSlip), nameof(sidewaysExtremumValue), nameof(sidewaysAsymptoteSlip),
            nameof(sidewaysAsymptoteValue), nameof(sidewaysStiffness)
        ]);
        return fields;
    }

    /// <summary>Adds a preset field only if there is more than one preset.</summary>
    public void AddPresetToField(List<string> fields, IntClampToggleableProperty property, string propertyName)
    {
        // The maximum is the last index, so a single preset gives 0 and two give 1.
        if (property.GetMaxValue() >= 1)
            fields.Add(propertyName);
    }

    private static void SetRange(float min, float max, params ReadOnlySpan<FloatClampToggleableProperty> values)
    {
        foreach (FloatClampToggleableProperty value in values)
            value.SetRange(min, max);
    }

    /// <summary>
    /// Appends to the caller's list, so the place of the call decides where the track sections
    /// appear.
    /// </summary>
    private void AddTrackFields(List<string> fields, bool isAllFields)
    {
        fields.Add(nameof(RoadWheelTitleLabel));
        AddPresetToField(fields, roadWheelPresetIndex, nameof(roadWheelPresetIndex));
        fields.AddRange(
        [
            nameof(roadWheelRadius), nameof(roadWheelWidth), nameof(roadWheelForward), nameof(roadWheelInterval), nameof(roadWheelNumber), nameof(roadWheelOffset),
            nameof(roadWheelPerAxle), nameof(roadWheelSpacingOnAxle), nameof(roadWheelMountEnable)
        ]);
        AddPresetToField(fields, roadWheelMountPresetIndex, nameof(roadWheelMountPresetIndex));
        fields.AddRange([nameof(roadWheelMountForward), nameof(roadWheelMountHeight), nameof(roadWheelMountOffset), nameof(RoadWheelGroupTitleLabel), nameof(roadWheelGroup)]);
        if (roadWheelGroup.isEnabled || isAllFields)
            fields.AddRange([nameof(roadWheelGroupNumber), nameof(roadWheelGroupSpacing)]);
        fields.AddRange([nameof(InterleaveTitleLabel), nameof(roadWheelInterleaved)]);
        if (roadWheelInterleaved.isEnabled || isAllFields)
            fields.AddRange([nameof(roadWheelInterleaveOverlap), nameof(roadWheelOddWheelInterleave)]);

        // Unlike the group and interleave toggles, this one hides nothing: the support wheel
        // fields stay listed when it is off.
        fields.AddRange([nameof(SupportWheelTitleLabel), nameof(enableSupportWheel)]);
        AddPresetToField(fields, supportWheelPresetIndex, nameof(supportWheelPresetIndex));
        fields.AddRange(
        [
            nameof(supportWheelRadius), nameof(supportWheelWidth), nameof(supportWheelInterval), nameof(supportWheelNumber), nameof(supportWheelForward),
            nameof(supportWheelHeight), nameof(supportWheelOffset), nameof(supportWheelPerAxle), nameof(supportWheelSpacingOnAxle), nameof(supportWheelMountEnable)
        ]);
        AddPresetToField(fields, supportWheelMountPresetIndex, nameof(supportWheelMountPresetIndex));
        fields.AddRange([nameof(supportWheelMountScale), nameof(SprocketWheelTitleLabel), nameof(sprocketWheelFront)]);

        AddPresetToField(fields, sprocketWheelPresetIndex, nameof(sprocketWheelPresetIndex));
        // Sprockets have no number per axle or spacing on the axle, unlike the other wheels.
        fields.AddRange(
        [
            nameof(sprocketWheelRadius), nameof(sprocketWheelWidth), nameof(sprocketWheelForward), nameof(sprocketWheelHeight), nameof(sprocketWheelOffset),
            nameof(sprocketWheelMountEnable)
        ]);
        AddPresetToField(fields, sprocketWheelMountPresetIndex, nameof(sprocketWheelMountPresetIndex));
        fields.AddRange([nameof(sprocketWheelMountScale), nameof(IdlerWheelTitleLabel)]);

        AddPresetToField(fields, idlerWheelPresetIndex, nameof(idlerWheelPresetIndex));
        fields.AddRange(
        [
            nameof(idlerWheelRadius), nameof(idlerWheelWidth), nameof(idlerWheelForward), nameof(idlerWheelHeight), nameof(idlerWheelOffset),
            nameof(idlerWheelPerAxle), nameof(idlerWheelSpacingOnAxle), nameof(idlerWheelMountEnable)
        ]);
        AddPresetToField(fields, idlerWheelMountPresetIndex, nameof(idlerWheelMountPresetIndex));
        fields.AddRange([nameof(idlerWheelMountScale), nameof(TrackTitleLabel)]);

        AddPresetToField(fields, trackPresetIndex, nameof(trackPresetIndex));
        fields.AddRange(
        [
            nameof(trackSpacing), nameof(trackWidthScale), nameof(trackThicknessScale), nameof(trackLengthScale),
            nameof(frontInCurve), nameof(frontOutCurve), nameof(rearInCurve), nameof(rearOutCurve)
        ]);
    }
}
