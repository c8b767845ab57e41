using Vantrel.Core.Data;

namespace Vantrel.Core;

public enum EFragType { Auto = 0, On = 1, Off = 2 }

public enum EActAsPenetratedType { Auto = 0, On = 1, Off = 2 }

public enum EArmorPart { None = 0, Hull = 1, Turret = 2, Gun = 3, Dym = 4 }

/// <summary>
/// A part of a unit's model that a shell can hit: an armour plate, or a module behind it. Its <see cref="ArmorComponent"/> decides how
/// it protects; without one, as in a template, it gives no protection.
/// </summary>
[LuaApi]
public abstract class BaseArmorMono : SceneComponent, IIndex
{
    private static readonly Dictionary<int, BaseArmorMono> Pieces = [];

    /// <summary>Whether a shell that gets through throws fragments.</summary>
    public EFragType fragType;

    /// <summary>Whether a shell that gets through has pierced the unit.</summary>
    public EActAsPenetratedType actAsPenetratedType;
    public EArmorPart armorPart;

    public BaseArmorComponent? ArmorComponent { get; internal set; }

    /// <summary>The part to which a collider belongs, or null.</summary>
    public static BaseArmorMono? GetFromCollider(Collider? collider) => collider is null ? null : GetFromCollider(collider.Id);

    /// <summary>The part to which the collider with this id belongs, or null. <see cref="RayHit.ColliderId"/> gives the id.</summary>
    public static BaseArmorMono? GetFromCollider(int colliderInstanceId) => Pieces.GetValueOrDefault(colliderInstanceId);

    /// <summary>How thick the armour is against this shell, in millimetres.</summary>
    public int GetArmor(BulletData? bulletData) => Math.Min(ArmorComponent?.GetArmor(bulletData) ?? 0, PenetrationMath.MaxArmour);

    /// <summary>How thick the armour is at one point, in millimetres: earlier hits leave holes in plates.</summary>
    public int GetArmorFromPosition(BulletData? bulletData, Vector3 worldPosition) =>
        Math.Min(ArmorComponent?.GetArmorFromPosition(bulletData, worldPosition) ?? 0, PenetrationMath.MaxArmour);

    public float GetMaterialCoff(BulletData? bulletData) => ArmorComponent?.GetMaterialCoff(bulletData) ?? 1;

    /// <summary>Reports that a shell has glanced off.</summary>
    public void ApplyRicochet(IBaseFireSystem fireOwner, long bulletUid) => ArmorComponent?.ApplyRicochet(fireOwner, bulletUid);

    /// <summary>Sets off a reactive element, if a live one is there. Machine guns do not.</summary>
    /// <param name="bulletData">The shell.</param>
    /// <param name="worldPosition">Where it has hit.</param>
    /// <param name="fireOwner">The weapon. Without it, a driving player does not read “Reactive armour” above an enemy, as after the shot of an ally.</param>
    public void TryTriggerArea(BulletData? bulletData, Vector3 worldPosition, IBaseFireSystem? fireOwner = null) =>
        ArmorComponent?.TryTriggerArea(bulletData, worldPosition, fireOwner);

    /// <summary>Leaves a hole where a shell has gone through a plate.</summary>
    public void HandlePenetratedArea(BulletData bulletData, Vector3 worldPosition) => ArmorComponent?.HandlePenetratedArea(bulletData, worldPosition);

    public void Repair(EModuleRepairType kind) => ArmorComponent?.Repair(kind);
    public bool CanSpawnFrag() => ArmorComponent?.CanSpawnFrag() ?? false;
    public bool CanActAsPenetrated() => ArmorComponent?.CanActAsPenetrated() ?? false;
    public BulletHitArmorType GetHitArmorType() => ArmorComponent?.GetHitArmorType() ?? BulletHitArmorType.HitArmorTypeNone;
    public Vector3 GetCenterPosition() => ArmorComponent?.GetCenterPosition() ?? Transform.Position;
    public BaseInitSystem? GetOwner() => ArmorComponent?.Owner;
    public void SetIndex(long index) => ArmorComponent?.SetIndex(index);
    public long GetIndex() => ArmorComponent?.GetIndex() ?? 0;

    /// <summary>Whether this weapon can hit the part. No unit can hit itself.</summary>
    public bool CanHit(IBaseFireSystem? fireOwner) => ArmorComponent?.CanHit(fireOwner) ?? fireOwner?.baseInitSystem is not null;

    /// <summary>Switches the part on or off: its colliders and its visible model.</summary>
    public void TogglePhysics(bool isActive) => Object.Active = isActive;

    public virtual string GetDisplayName() => "";

    /// <summary>Updates how the part looks in the workshop, where plates and modules are visible.</summary>
    public abstract void RefreshVisual();

    protected override void OnCreated()
    {
        foreach (SceneComponent component in Object.Components)
        {
            if (component is Collider collider)
                Register(collider);
        }
    }

    protected override void OnRemoved()
    {
        foreach (SceneComponent component in Object.Components)
        {
            if (component is Collider)
                Pieces.Remove(component.Id);
        }
    }

    /// <summary>Registers a collider of the same object, so that hits on it count as hits on this piece.</summary>
    protected void Register(Collider collider) => Pieces[collider.Id] = this;
}
