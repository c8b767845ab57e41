/*
 * Turns a gun part and the player's stored changes into the firing parameters of one placed gun.
 * GetTankFireParam supplies a clone of the base values. CreateOwnProperty copies such a base into
 * a fresh record, and GetCustomTankFireParameter goes the other way, laying a stored record over a
 * new clone and building the shells last. Both directions must stay in step: a value that is read
 * without checking its switch has to be copied into the record first, or an untouched record would
 * change the gun.
 */
namespace Vantrel.Core.Data;

[StoredName("DIYGunData")]
public sealed partial class DIYGunData : DIYBaseData, ITankFireParamProvider
{
    /// <summary>The gun's barrels.</summary>
    public SimpleVehicleFireSystemParameter.SimpleFirePoint[] firePoints = [];
    public VehicleObjectTransformData FireForceFeedbackPoint;

    /// <summary>If set, it replaces the parameters below.</summary>
    public SharedGunData? sharedGunData;
    public TankFireParameter TFParameter = new();

    public bool noSharedGunData => sharedGunData is null;

    public override DIYDataEnum GetDataType() => DIYDataEnum.Gun;

    /// <summary>Includes a default slot if the part has none, so that other parts can always be attached.</summary>
    public override DIYSlotInfo[] GetSlotInfos() => slotInfos.Length > 0 ? slotInfos : [new DIYSlotInfo()];

    /// <summary>
    /// Cloned because GetCustomTankFireParameter writes to the result; otherwise those writes would
    /// land in TFParameter or in the shared data.
    /// </summary>
    public TankFireParameter GetTankFireParam() => (sharedGunData?.tankFireParameter ?? TFParameter).Clone();

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        TankFireParameter gun = GetTankFireParam();
        var values = new DIYUserCustomizeGunProperty();
        // For other loading types the record keeps its preset time, which ApplyFireState takes if
        // the player changes the gun to Simple.
        if (gun.fireState == FireState.Simple)
            values.ReloadTime.SetValue(gun.ReloadTime);
        values.AmmoCount.SetValue(gun.AmmoCount);
        values.dispersion.SetValue(gun.dispersion);
        values.canFireIfMainClick.SetValue(gun.canFireIfMainClick);
        values.canFireIfSubClick.SetValue(gun.canFireIfSubClick);
        values.isEnableSeparateFireButton.SetValue(gun.isEnableSeparateFireButton);
        values.separateFireType.SetValue(gun.separateFireType);
        values.separateFireShortKeyType.SetValue(gun.separateFireShortKeyType);
        if (gun.zoomProfileData is { } zoom)
        {
            values.zoomMinRatio.SetValue(zoom.minRatio);
            values.zoomMaxRatio.SetValue(zoom.maxRatio);
        }

        values.isEnableFireGroup.SetValue(gun.isEnableFireGroup);
        values.fireGroupID.SetValue(gun.fireGroupParm.groupID);
        values.fireGroupPriority.SetValue(gun.fireGroupParm.priority);
        values.fireGroupMinDelay.SetValue(gun.fireGroupParm.fireMinDelay);
        // Goes through GetOwnSpread, as ApplySpread does, so the record starts from the same
        // numbers that later serve as the baseline.
        SetSpread(values, GetOwnSpread(gun));
        values.isInRangeFire.SetValue(gun.isInRangeFire);
        values.isOverrideInRangeFireAngle.SetValue(gun.IsOverrideRangeFireAngle);
        // An angle of 0 or less is not copied; the record then keeps its preset.
        if (gun.rangeFireAngle > 0)
            values.rangeFireAngle.SetValue(gun.rangeFireAngle);

        values.fireState.SetValue(gun.fireState);
        // Only the times of the gun's own loading type are copied. Those of the other types stay
        // at the record's presets, ready for a change of type.
        if (gun.fireState == FireState.Drum)
        {
            values.drumFireDuration.SetValue(gun.drumFire.fireDuration);
            // Drops any times that a new record starts with, so that the gun's own are not
            // appended to them.
            values.drumReloadTimes.value.Clear();
            gun.drumFire.reloadTime.ForEach(values.drumReloadTimes.AddProperty);
            values.drumDisableMegaIcon.SetValue(gun.drumFire.disableMegaIcon);
        }
        else if (gun.fireState == FireState.Advance)
        {
            values.advanceSmallReloadTime.SetValue(gun.advanceFireClass.SmallReloadTime);
            values.advanceLargeReloadTime.SetValue(gun.advanceFireClass.LargeReloadTime);
            values.advanceMaxSmallAmmo.SetValue(gun.advanceFireClass.MaxSmallAmmo);
            values.advanceDisableMegaIcon.SetValue(gun.advanceFireClass.disableMegaIcon);
        }

        return values;
    }

    /// <summary>The parameters of the placed gun, with the player's changes. The result is a copy.</summary>
    public TankFireParameter GetCustomTankFireParameter(DIYUserDefined.Rule rule)
    {
        TankFireParameter gun = GetTankFireParam();
        // Without a gun record the plain clone is the answer, and the limits below are not
        // applied.
        if (Properties<DIYUserCustomizeGunProperty>(rule) is not { } own)
            return gun;

        if (TryGetZoomProfileData(rule, out ZoomProfileData? zoom))
            gun.zoomProfileData = zoom;
        Apply(own.ReloadTime, ref gun.ReloadTime);
        Apply(own.AmmoCount, ref gun.AmmoCount);
        // Limits the part's own count as well as the player's: -5 from either becomes 0.
        gun.AmmoCount = Math.Max(gun.AmmoCount, 0);
        Apply(own.dispersion, ref gun.dispersion);
        gun.dispersion = MathF.Max(gun.dispersion, 0);
        // These switches are taken as stored, with no check of isEnabled, so they rely on
        // CreateOwnProperty having filled them from the part.
        gun.canFireIfMainClick = own.canFireIfMainClick.GetValue();
        gun.canFireIfSubClick = own.canFireIfSubClick.GetValue();
        gun.isEnableSeparateFireButton = own.isEnableSeparateFireButton.GetValue();
        gun.separateFireType = own.separateFireType.GetValue();
        gun.separateFireShortKeyType = own.separateFireShortKeyType.GetValue();
        gun.isEnableFireGroup = own.isEnableFireGroup.GetValue();
        Apply(own.fireGroupID, ref gun.fireGroupParm.groupID);
        Apply(own.fireGroupPriority, ref gun.fireGroupParm.priority);
        Apply(own.fireGroupMinDelay, ref gun.fireGroupParm.fireMinDelay);
        ApplySpread(own, gun);
        gun.isInRangeFire = own.isInRangeFire.GetValue();
        gun.IsOverrideRangeFireAngle = own.isOverrideInRangeFireAngle.GetValue();
        Apply(own.rangeFireAngle, ref gun.rangeFireAngle);
        ApplyFireState(own, gun);
        // Has to follow ApplyFireState, which can set the reload time once more.
        gun.ReloadTime = MathF.Max(gun.ReloadTime, 0);
        // The clone's shells go in as templates: they are scaled if the player has none of their
        // own, and otherwise lend the player's shells their trajectory.
        gun.bulletData = MakeShells(own, gun.bulletData);
        return gun;
    }

    /// <summary>Gets the magnifications that the player has set for the sight. False if the part's own apply.</summary>
    public static bool TryGetZoomProfileData(DIYUserDefined.Rule rule, out ZoomProfileData? profile)
    {
        // One switch governs both ratios, so they replace the part's zoom as a pair and their own
        // switches are not consulted.
        profile = Properties<DIYUserCustomizeGunProperty>(rule) is { isCustomizeZoomProfile.isEnabled: true } own
            ? new ZoomProfileData { minRatio = own.zoomMinRatio.GetValue(), maxRatio = own.zoomMaxRatio.GetValue() }
            : null;
        return profile is not null;
    }

    private static void SetSpread(DIYUserCustomizeGunProperty values, FireSpreadParameter spread)
    {
        values.spreadDispersion.SetValue(spread.dispersion);
        values.spreadAimTime.SetValue(spread.aimTime);
        values.moveSpreadCoff.SetValue(spread.moveSpreadCoff);
        values.traverseSpreadCoff.SetValue(spread.traverseSpreadCoff);
        values.gunSpreadCoff.SetValue(spread.gunSpreadCoff);
        values.afterFiredCoff.SetValue(spread.afterFiredCoff);
        values.damagedCoff.SetValue(spread.damagedCoff);
    }

    /// <summary>
    /// A gun whose spread is not configured gets the default as its baseline, so player values can
    /// be laid over a full set of numbers.
    /// </summary>
    private static FireSpreadParameter GetOwnSpread(TankFireParameter gun) => gun.fireSpread.IsConfigured() ? gun.fireSpread : FireSpreadParameter.GetDefault(100);

    private static void ApplySpread(DIYUserCustomizeGunProperty own, TankFireParameter gun)
    {
        FireSpreadParameter usual = GetOwnSpread(gun), spread = usual;
        Apply(own.spreadDispersion, ref spread.dispersion);
        Apply(own.spreadAimTime, ref spread.aimTime);
        Apply(own.moveSpreadCoff, ref spread.moveSpreadCoff);
        Apply(own.traverseSpreadCoff, ref spread.traverseSpreadCoff);
        Apply(own.gunSpreadCoff, ref spread.gunSpreadCoff);
        Apply(own.afterFiredCoff, ref spread.afterFiredCoff);
        Apply(own.damagedCoff, ref spread.damagedCoff);
        // Written only if something differs, so a gun with no configured spread does not receive
        // the default as though it were its own.
        if (!spread.Equals(usual))
            gun.fireSpread = spread;
    }

    /// <summary>
    /// Applies the player's loading type and its times. If the type differs from the part's own,
    /// the part has no times for it, so the player's times apply even if they are switched off.
    /// </summary>
    private static void ApplyFireState(DIYUserCustomizeGunProperty own, TankFireParameter gun)
    {
        // Must be worked out before the next line, which can overwrite gun.fireState. Compared
        // afterwards, a changed type would look like the part's own, and times that are switched
        // off would be ignored.
        bool hasTimes = own.fireState.GetValue() == gun.fireState;
        Apply(own.fireState, ref gun.fireState);
        if (gun.fireState == FireState.Simple)
            Take(own.ReloadTime, ref gun.ReloadTime);
        if (own.fireState.GetValue() == FireState.Drum)
        {
            // After a change of type the list is empty, so each index below lies beyond it and the
            // player's time is used.
            List<float> times = hasTimes ? gun.drumFire.reloadTime : [];
            Take(own.drumFireDuration, ref gun.drumFire.fireDuration);
            // The player's list decides how many times there are. If the part has 5 and 6, and the
            // player has three entries of which only the second is on, with 4, and the third holds
            // 7, the result is 5, 4, 7.
            gun.drumFire.reloadTime = [.. own.drumReloadTimes.value.Select((time, shell) => time.isEnabled || shell >= times.Count ? time.GetValue() : times[shell])];
            gun.drumFire.disableMegaIcon = own.drumDisableMegaIcon.GetValue();
        }
        else if (own.fireState.GetValue() == FireState.Advance)
        {
            Take(own.advanceSmallReloadTime, ref gun.advanceFireClass.SmallReloadTime);
            Take(own.advanceLargeReloadTime, ref gun.advanceFireClass.LargeReloadTime);
            Take(own.advanceMaxSmallAmmo, ref gun.advanceFireClass.MaxSmallAmmo);
            gun.advanceFireClass.disableMegaIcon = own.advanceDisableMegaIcon.GetValue();
        }

        // Differs from Apply in that hasTimes can force the player's value. On a Simple gun
        // changed to Advance, the stored times are used even while they are off.
        void Take<T>(ToggleableProperty<T> property, ref T value)
        {
            if (property.isEnabled || !hasTimes)
                value = property.GetValue();
        }
    }
}
