/*
 * Holds the player's settings for one gun: aiming, fire buttons and groups, spread, loading and
 * shells. GetEditableFields turns the current switches and fire state into the list of inspector
 * rows, and leaves loading and shells to AddFireState. Hiding a row does not reset its value, so a
 * setting returns as it was when its group is shown again. SetPropertyInfos has to run on a new or
 * loaded record before its ranges and refresh flags can be relied on.
 */
namespace Vantrel.Core.Data;

/// <summary>
/// The inspector's rows are named with nameof, and the inherited GetField looks the names up by
/// reflection among public instance fields. A setting turned into a property or made private would
/// be found as null.
/// </summary>
public sealed class DIYUserCustomizeGunProperty : DIYUserCustomizeBaseProperty, IConnectedModulesProperty
{
    /// <summary>Minimum reload and firing times of guns with a magazine, in seconds.</summary>
    private const float MinReloadSeconds = 0.02f;

    public DisplayTitleLabelProperty GunTitleLabel = new("GunLabel", true);
    public HelpBoxProperty help = HelpBoxProperty.ForManual("GunHelp", "/manual/workshop/ad317e8a749c8ea2.html");

    /// <summary>Whether the inspector shows the offsets below. They apply even if this is off.</summary>
    public ToggleProperty isCustomizePoints = new();
    public Vector3Property ffPointOffset = new();
    public Vector3Property fireEffectPointOffset = new();
    public IntToggleableProperty AmmoCount = new(30);
    public FloatToggleableProperty dispersion = new();
    public ToggleProperty isCustomizeZoomProfile = new();
    public FloatClampToggleableProperty zoomMinRatio = new(1.9f);
    public FloatClampToggleableProperty zoomMaxRatio = new(3.5f);
    public ToggleProperty canFireIfMainClick = new();
    public ToggleProperty canFireIfSubClick = new();
    public ToggleProperty isEnableSeparateFireButton = new();
    public EnumProperty<ESeparateFireType> separateFireType = new();
    public EnumProperty<ESeparateFireShortKeyType> separateFireShortKeyType = new();
    public ToggleProperty isEnableFireGroup = new();
    public IntToggleableProperty fireGroupID = new();
    public IntToggleableProperty fireGroupPriority = new();
    public FloatClampToggleableProperty fireGroupMinDelay = new();

    public DisplayTitleLabelProperty SpreadTitleLabel = new("FireSpreadLabel", true);
    public FloatClampToggleableProperty spreadDispersion = new(0.4f);
    public FloatClampToggleableProperty spreadAimTime = new(1.7f);
    public FloatClampToggleableProperty moveSpreadCoff = new(0.12f);
    public FloatClampToggleableProperty traverseSpreadCoff = new(0.12f);
    public FloatClampToggleableProperty gunSpreadCoff = new(0.11f);
    public FloatClampToggleableProperty afterFiredCoff = new(1);
    public FloatClampToggleableProperty damagedCoff = new(2);

    public DisplayTitleLabelProperty RangeFireTitleLabel = new("RangeFireLabel", true);
    public ToggleProperty isInRangeFire = new();
    public ToggleProperty isOverrideInRangeFireAngle = new();
    /// <summary>
    /// Degrees to be used with the two switches above; SetPropertyInfos limits it to 0 to 180.
    /// </summary>
    public FloatClampToggleableProperty rangeFireAngle = new(10);

    public DisplayTitleLabelProperty FireStateTitleLabel = new("FireStateLabel", true);
    /// <summary>
    /// Chooses which loading values the inspector lists: Simple has ReloadTime, Advance the advance
    /// values, Drum the drum values, and Energy none. The values of the other states stay in the
    /// record.
    /// </summary>
    public EnumProperty<FireState> fireState = new(FireState.Simple);
    public FloatToggleableProperty ReloadTime = new(8);
    public FloatClampToggleableProperty advanceSmallReloadTime = new(2);
    public FloatClampToggleableProperty advanceLargeReloadTime = new(14);
    public IntClampToggleableProperty advanceMaxSmallAmmo = new(5);
    public ToggleProperty advanceDisableMegaIcon = new();
    public FloatClampToggleableProperty drumFireDuration = new(2);
    public FloatListClampProperty drumReloadTimes = new([5, 6.5f, 7], 5);
    public ToggleProperty drumDisableMegaIcon = new();

    /// <summary>The next four values change the part's own shells, but not those that the player has designed.</summary>
    public FloatClampToggleableProperty FirePowerMultiplier = new(1);
    public FloatClampToggleableProperty PenetrationMultiplier = new(1);
    public FloatClampToggleableProperty BulletVelocityMultiplier = new(1);
    public FloatClampToggleableProperty FireRecoilMultiplier = new(1);

    /// <summary>The shells that the player has designed. If there are any, they replace the part's own shells.</summary>
    public BulletPropertyWrapper bulletPropertyWrapper = new();
    /// <summary>
    /// Has no row in the inspector, as GetEditableFields does not list it; it is read and replaced
    /// through the two methods below. Empty, not null, in a new record.
    /// </summary>
    public string[] connectedModules = [];

    /// <summary>
    /// Returns the array itself, so a caller that changes an element changes the record.
    /// </summary>
    public string[] GetConnectedModules() => connectedModules;

    /// <summary>
    /// Keeps the caller's array without copying it. The parameter hides the field, hence the
    /// "this".
    /// </summary>
    public void SetConnectedModules(string[] connectedModules) => this.connectedModules = connectedModules;

    public override List<string> GetEditableFields(bool isAllFields)
    {
        // The base method builds a new list on each call, so adding to it here affects no other
        // caller.
        List<string> fields = base.GetEditableFields(isAllFields);
        fields.AddRange([nameof(GunTitleLabel), nameof(help), nameof(isCustomizePoints)]);
        // Unlike the zoom, button and group rows below, the offsets stay hidden while their switch
        // is off even if isAllFields is true.
        if (isCustomizePoints.isEnabled)
            fields.AddRange([nameof(ffPointOffset), nameof(fireEffectPointOffset)]);

        fields.AddRange([nameof(AmmoCount), nameof(dispersion), nameof(isCustomizeZoomProfile)]);
        if (isAllFields || isCustomizeZoomProfile.isEnabled)
            fields.AddRange([nameof(zoomMinRatio), nameof(zoomMaxRatio)]);

        fields.AddRange([nameof(canFireIfMainClick), nameof(canFireIfSubClick), nameof(isEnableSeparateFireButton)]);
        if (isAllFields || isEnableSeparateFireButton.isEnabled)
            fields.AddRange([nameof(separateFireType), nameof(separateFireShortKeyType)]);

        fields.Add(nameof(isEnableFireGroup));
        if (isAllFields || isEnableFireGroup.isEnabled)
            fields.AddRange([nameof(fireGroupID), nameof(fireGroupPriority), nameof(fireGroupMinDelay)]);

        fields.AddRange([
            nameof(SpreadTitleLabel), nameof(spreadDispersion), nameof(spreadAimTime), nameof(moveSpreadCoff), nameof(traverseSpreadCoff),
            nameof(gunSpreadCoff), nameof(afterFiredCoff), nameof(damagedCoff), nameof(RangeFireTitleLabel), nameof(isInRangeFire)
        ]);
        // Depends on the switch alone, so isAllFields does not bring this row back.
        if (isInRangeFire.isEnabled)
            fields.Add(nameof(isOverrideInRangeFireAngle));
        // "&&" binds tighter than "||": isAllFields is enough by itself, otherwise both switches
        // must be on. With isInRangeFire off and the override still on from before, the angle is
        // hidden, because its own switch is hidden too.
        if (isAllFields || isInRangeFire.isEnabled && isOverrideInRangeFireAngle.isEnabled)
            fields.Add(nameof(rangeFireAngle));

        AddFireState(fields, isAllFields);
        return fields;
    }

    public override void SetPropertyInfos()
    {
        // Each of these switches decides in GetEditableFields whether other rows appear, so a
        // change to one has to refresh the inspector.
        foreach (ToggleProperty toggle in new[] { isCustomizePoints, isInRangeFire, isOverrideInRangeFireAngle, isCustomizeZoomProfile, isEnableFireGroup, isEnableSeparateFireButton })
            toggle.refreshOnChanged = true;
        // These values may be 0 but not negative, and have no practical upper limit.
        foreach (FloatClampToggleableProperty positive in new[]
        {
            fireGroupMinDelay, spreadDispersion, spreadAimTime, moveSpreadCoff, traverseSpreadCoff, gunSpreadCoff, afterFiredCoff, damagedCoff,
            FirePowerMultiplier, PenetrationMultiplier, BulletVelocityMultiplier, FireRecoilMultiplier
        })
        {
            positive.SetRange(0, float.MaxValue);
        }

        // The lower limit keeps these times above zero, so a typed 0 is outside the range.
        foreach (FloatClampToggleableProperty seconds in new[] { advanceSmallReloadTime, advanceLargeReloadTime, drumFireDuration })
            seconds.SetRange(MinReloadSeconds, float.MaxValue);
        rangeFireAngle.SetRange(0, 180);
        advanceMaxSmallAmmo.SetRange(1, int.MaxValue, false);
        drumReloadTimes.SetRange(MinReloadSeconds, float.MaxValue, 1);
        // Reaches only the shells in the list at this moment; one added later needs its own
        // SetPropertyRange call or another run of this method. The list must not be null.
        bulletPropertyWrapper.value.ForEach(static bullet => bullet.SetPropertyRange());
    }

    /// <summary>Adds the fields for loading and for shells. Energy weapons have neither.</summary>
    private void AddFireState(List<string> fields, bool isAllFields)
    {
        // For Energy this leaves out the fireState row as well, so the state cannot be changed
        // from these rows unless isAllFields is true.
        FireState state = fireState.GetValue();
        if (state == FireState.Energy && !isAllFields)
            return;

        fields.AddRange([nameof(FireStateTitleLabel), nameof(fireState)]);
        // Without isAllFields at most one of the next three groups is added, as the state has a
        // single value. With it, all three are.
        if (isAllFields || state == FireState.Simple)
            fields.Add(nameof(ReloadTime));
        if (isAllFields || state == FireState.Advance)
            fields.AddRange([nameof(advanceSmallReloadTime), nameof(advanceLargeReloadTime), nameof(advanceMaxSmallAmmo), nameof(advanceDisableMegaIcon)]);
        if (isAllFields || state == FireState.Drum)
            fields.AddRange([nameof(drumFireDuration), nameof(drumReloadTimes), nameof(drumDisableMegaIcon)]);
        // The multipliers do not act on designed shells, so one shell in the list is enough to
        // remove all four rows, even with isAllFields. The row for the shells themselves stays, so
        // that the player can empty the list again.
        if (bulletPropertyWrapper.value.Count == 0)
            fields.AddRange([nameof(FirePowerMultiplier), nameof(PenetrationMultiplier), nameof(BulletVelocityMultiplier), nameof(FireRecoilMultiplier)]);
        fields.Add(nameof(bulletPropertyWrapper));
    }
}
