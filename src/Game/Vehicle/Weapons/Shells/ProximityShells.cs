namespace Vantrel.Core;

/// <summary>A high-explosive shell with a proximity fuse.</summary>
[StoredName("VTExplosionBullet")]
public sealed class VTExplosionBullet : AbstractExplosionBullet, IVariableTimeType
{
    public ExplosionWarhead explosionWarhead = ExplosionWarhead.HE;
    /// <summary>Trigger distance in metres.</summary>
    public float vtRange = 3;

    public override BulletWarHead GetWarHead() => (BulletWarHead)explosionWarhead;

    public override string GetWarheadLocalizedName() => "VT-" + base.GetWarheadLocalizedName();

    public bool TryDetectVTExplosion(
        BulletComponent bullet, Vector3 lastPos, Vector3 curPos, out BaseArmorMono? beHitBox, out Vector3 explosionPoint, out Vector3 explosionNormal) =>
        DamageUtil.TryDetectVTExplosion(vtRange, bullet, lastPos, curPos, out beHitBox, out explosionPoint, out explosionNormal);

    /// <summary>The fragments of this shell are small: they lose force quickly, and armour stops them.</summary>
    protected override float GetExplosionFragDistanceRatio(float normalized) => (1 - normalized) * (1 - normalized);

    protected override float GetExplosionFragMinArmorRatioForDamage() => 0.85f;

    protected override Texture? LoadFromBulletIconData(BulletIconData icons) => icons.vt;
}

/// <summary>A missile with a proximity fuse.</summary>
[StoredName("VTATGMBullet")]
public sealed class VTATGMBullet : ExplosionATGMBullet, IVariableTimeType
{
    /// <summary>Trigger distance in metres.</summary>
    public float vtRange = 3;

    public override string GetWarheadLocalizedName() => "VT-" + base.GetWarheadLocalizedName();

    public bool TryDetectVTExplosion(
        BulletComponent bullet, Vector3 lastPos, Vector3 curPos, out BaseArmorMono? beHitBox, out Vector3 explosionPoint, out Vector3 explosionNormal) =>
        DamageUtil.TryDetectVTExplosion(vtRange, bullet, lastPos, curPos, out beHitBox, out explosionPoint, out explosionNormal);

    /// <summary>The fragments of this shell are small: they lose force quickly, and armour stops them.</summary>
    protected override float GetExplosionFragDistanceRatio(float normalized) => (1 - normalized) * (1 - normalized);

    protected override float GetExplosionFragMinArmorRatioForDamage() => 0.85f;
}
