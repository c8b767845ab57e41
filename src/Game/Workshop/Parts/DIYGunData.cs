namespace Vantrel.Core.Data;

[StoredName("DIYGunData")]
public sealed partial class DIYGunData : DIYBaseData, ITankFireParamProvider
{
    /// <summary>Its barrels.</summary>
    public SimpleVehicleFireSystemParameter.SimpleFirePoint[] firePoints = [];
    public VehicleObjectTransformData FireForceFeedbackPoint;

    /// <summary>If there is one, it holds the numbers.</summary>
    public SharedGunData? sharedGunData;
    public TankFireParameter TFParameter = new();

    public bool noSharedGunData => sharedGunData is null;

    public override DIYDataEnum GetDataType() => DIYDataEnum.Gun;

    /// <summary>Something can always hang on a gun.</summary>
    public override DIYSlotInfo[] GetSlotInfos() => slotInfos.Length > 0 ? slotInfos : [new DIYSlotInfo()];

    public TankFireParameter GetTankFireParam() => (sharedGunData?.tankFireParameter ?? TFParameter).Clone();

    public override DIYUserCustomizeBaseProperty CreateDefaultProperty()
    {
        TankFireParameter gun = GetTankFireParam();
        var values = new DIYUserCustomizeGunProperty();
        values.ReloadTime.SetValue(gun.ReloadTime);
        values.AmmoCount.SetValue(gun.AmmoCount);
        values.dispersion.SetValue(gun.dispersion);
        values.canFireIfMainClick.SetValue(gun.canFireIfMainClick);
        values.canFireIfSubClick.SetValue(gun.canFireIfSubClick);
        values.isEnableFireGroup.SetValue(gun.isEnableFireGroup);
        values.fireGroupID.SetValue(gun.fireGroupParm.groupID);
        values.fireGroupPriority.SetValue(gun.fireGroupParm.priority);
        values.fireGroupMinDelay.SetValue(gun.fireGroupParm.fireMinDelay);
        SetSpread(values, gun.fireSpread.IsConfigured() ? gun.fireSpread : FireSpreadParameter.GetDefault(100));
        values.isInRangeFire.SetValue(gun.isInRangeFire);
        values.isOverrideInRangeFireAngle.SetValue(gun.IsOverrideRangeFireAngle);
        if (gun.rangeFireAngle > 0)
            values.rangeFireAngle.SetValue(gun.rangeFireAngle);

        values.fireState.SetValue(gun.fireState);
        if (gun.fireState == FireState.Drum)
        {
            values.drumFireDuration.SetValue(gun.drumFire.fireDuration);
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

    /// <summary>The gun as it is placed. It belongs to the caller.</summary>
    public TankFireParameter GetCustomTankFireParameter(DIYUserDefined.Rule rule)
    {
        TankFireParameter gun = GetTankFireParam();
        if (Properties<DIYUserCustomizeGunProperty>(rule) is not { } own)
            return gun;

        if (TryGetZoomProfileData(rule, out ZoomProfileData? zoom))
            gun.zoomProfileData = zoom;
        Apply(own.ReloadTime, ref gun.ReloadTime);
        Apply(own.AmmoCount, ref gun.AmmoCount);
        Apply(own.dispersion, ref gun.dispersion);
        gun.canFireIfMainClick = own.canFireIfMainClick.GetValue();
        gun.canFireIfSubClick = own.canFireIfSubClick.GetValue();
        gun.isEnableSeparateFireButton = own.isEnableSeparateFireButton.GetValue();
        gun.separateFireType = own.separateFireType.GetValue();
        gun.separateFireShortKeyType = own.separateFireShortKeyType.GetValue();
        gun.isEnableFireGroup |= own.isEnableFireGroup.GetValue();
        Apply(own.fireGroupID, ref gun.fireGroupParm.groupID);
        Apply(own.fireGroupPriority, ref gun.fireGroupParm.priority);
        Apply(own.fireGroupMinDelay, ref gun.fireGroupParm.fireMinDelay);
        ApplySpread(own, ref gun.fireSpread);
        gun.isInRangeFire = own.isInRangeFire.GetValue();
        gun.IsOverrideRangeFireAngle = own.isOverrideInRangeFireAngle.GetValue();
        Apply(own.rangeFireAngle, ref gun.rangeFireAngle);
        Apply(own.fireState, ref gun.fireState);
        ApplyFireState(own, gun);
        gun.bulletData = MakeShells(own, gun.bulletData);
        return gun;
    }

    /// <summary>The player's own magnification.</summary>
    public static bool TryGetZoomProfileData(DIYUserDefined.Rule rule, out ZoomProfileData? profile)
    {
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

    private static void ApplySpread(DIYUserCustomizeGunProperty own, ref FireSpreadParameter spread)
    {
        Apply(own.spreadDispersion, ref spread.dispersion);
        Apply(own.spreadAimTime, ref spread.aimTime);
        Apply(own.moveSpreadCoff, ref spread.moveSpreadCoff);
        Apply(own.traverseSpreadCoff, ref spread.traverseSpreadCoff);
        Apply(own.gunSpreadCoff, ref spread.gunSpreadCoff);
        Apply(own.afterFiredCoff, ref spread.afterFiredCoff);
        Apply(own.damagedCoff, ref spread.damagedCoff);
    }

    /// <summary>The choice decides, even while it is switched off.</summary>
    private static void ApplyFireState(DIYUserCustomizeGunProperty own, TankFireParameter gun)
    {
        if (own.fireState.GetValue() == FireState.Drum)
        {
            gun.drumFire.fireDuration = own.drumFireDuration.GetValue();
            gun.drumFire.reloadTime = [.. own.drumReloadTimes.value.Select(static time => time.GetValue())];
            gun.drumFire.disableMegaIcon = own.drumDisableMegaIcon.GetValue();
        }
        else if (own.fireState.GetValue() == FireState.Advance)
        {
            gun.advanceFireClass.SmallReloadTime = own.advanceSmallReloadTime.GetValue();
            gun.advanceFireClass.LargeReloadTime = own.advanceLargeReloadTime.GetValue();
            gun.advanceFireClass.MaxSmallAmmo = own.advanceMaxSmallAmmo.GetValue();
            gun.advanceFireClass.disableMegaIcon = own.advanceDisableMegaIcon.GetValue();
        }
    }
}
