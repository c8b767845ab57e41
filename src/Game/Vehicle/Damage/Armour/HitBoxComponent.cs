using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>The state of a plate: holes left by shells, and used reactive elements.</summary>
public sealed class HitBoxComponent : BaseArmorComponent
{
    private readonly List<BeHitPoint> _penetratedPoints = [];

    private HitBox? Plate => Mono as HitBox;

    public override int GetArmor(BulletData? bulletData)
    {
        if (Plate is not { } plate)
            return 0;
        if (plate.IsOverrideAntiHEATArmor && bulletData is not null && bulletData.IsHEATWarHead())
            return plate.AntiHEATArmor;
        return plate.isReactiveArmor ? IntMath.Truncate(plate.reactiveMaxProtectPenetration) : plate.Armor;
    }

    public override int GetArmorFromPosition(BulletData? bulletData, Vector3 worldPosition)
    {
        foreach (BeHitPoint hole in _penetratedPoints)
        {
            float radius = RadiusOf(hole);
            if (Vector3.DistanceSquared(Mono!.Transform.ToWorld(hole.localPosition), worldPosition) < radius * radius)
                return 0;
        }

        return GetArmor(bulletData);
    }

    public override float GetMaterialCoff(BulletData? bulletData) =>
        bulletData is not null && Plate?.armorMaterial is { } material ? material.kineticMaterialCoff : 1;

    public override void ApplyRicochet(IBaseFireSystem fireOwner, long bulletUid)
    {
        if (Plate is not { Enabled: true })
            return;

        if (fireOwner.IsShowHitDamage)
            Owner?.GetIdentity()?.ApplyInfo(LocalizationManager.Get("OnRicochet"));
        if (GameDataManager.IsLogicHostPlayer)
            Owner?.basePawn?.OnRicochet(fireOwner, bulletUid);

        // Online, the ricochet counts on the host and on the client of the shooter.
        if (GameDataManager.IsLogicHostPlayer || fireOwner.baseInitSystem?.basePawn?.IsRemoteControlled.Get() == false)
            fireOwner.Ricochet();
    }

    /// <summary>Machine guns do not trigger reactive elements, or a burst would open the way for every shell.</summary>
    public override void TryTriggerArea(BulletData? bulletData, Vector3 worldPosition, IBaseFireSystem? fireOwner)
    {
        if (Plate is not { isReactiveArmor: true } || bulletData?.GetWarHead() == BulletWarHead.MG || GetArmorFromPosition(bulletData, worldPosition) <= 0)
            return;

        AddHole(worldPosition, radius: 0);
        Owner?.GetIdentity()?.ApplyShotInfo(fireOwner, LocalizationManager.Get("HitReactArmor"));
    }

    public override void HandlePenetratedArea(BulletData bulletData, Vector3 worldPosition) => AddHole(worldPosition, bulletData.caliber / 1000f);

    public override void Repair(EModuleRepairType kind) => _penetratedPoints.Clear();

    public override BulletHitArmorType GetHitArmorType() => BulletHitArmorType.HitArmorTypeHitBox;

    public override Vector3 GetCenterPosition() => Plate?.centerBounds.position ?? Vector3.Zero;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _penetratedPoints.Clear();
    }

    protected override bool CanSpawnFragAuto() => Plate?.hitBoxType == HitBox.EHitBoxType.Simple;
    protected override bool CanActAsPenetratedAuto() => Plate?.hitBoxType == HitBox.EHitBoxType.Simple;

    private void AddHole(Vector3 worldPosition, float radius)
    {
        var hole = new BeHitPoint(Mono!.Transform.ToLocal(worldPosition), radius);

        // Skips holes within others: a machine gun on the same spot would fill the list without end.
        foreach (BeHitPoint old in _penetratedPoints)
        {
            if (Vector3.Distance(old.localPosition, hole.localPosition) + RadiusOf(hole) <= RadiusOf(old))
                return;
        }

        _penetratedPoints.Add(hole);
    }

    /// <summary>Radius of a hole. On a reactive plate, all holes have the same size.</summary>
    private float RadiusOf(BeHitPoint hole) => Plate is { isReactiveArmor: true } plate ? plate.reactiveArmorSize : hole.caliberInMetre;

    /// <summary>A hole in the plate's own space, since the plate turns with the turret.</summary>
    private readonly record struct BeHitPoint(Vector3 localPosition, float caliberInMetre);
}
