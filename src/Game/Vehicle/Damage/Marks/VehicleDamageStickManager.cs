namespace Vantrel.Core;

/// <summary>The marks of hits on a vehicle. The number of each kind is limited; beyond it, the oldest mark is reused.</summary>
public sealed class VehicleDamageStickManager : GameComponent
{
    private const int MaxSpritesPerType = 11;

    /// <summary>Size of a mark for each millimetre of the calibre, in the units of <see cref="DamageStickManager"/>.</summary>
    private const float HolePerMillimetre = 1 / 100f, ScratchPerMillimetre = 1 / 50f;

    /// <summary>Smaller calibres leave no marks of ricochets.</summary>
    private const int MinHoleCaliberMm = 20;

    private readonly Queue<SceneObject>[] _marks = [new(), new(), new()];

    private enum DamageStickType { Normal = 0, Ricochet = 1, NotPenetrate = 2 }

    public void ApplyHit(DirectHitContext hit, bool isPenetrated) =>
        Place(hit, isPenetrated ? DamageStickType.Normal : DamageStickType.NotPenetrate, hit.BulletData.caliber * HolePerMillimetre);

    public void ApplyRicochetStick(DirectHitContext hit)
    {
        if (hit.BulletData.caliber >= MinHoleCaliberMm)
            Place(hit, DamageStickType.Ricochet, hit.BulletData.caliber * ScratchPerMillimetre);
    }

    /// <summary>Shows or hides the marks, together with the exterior of the vehicle.</summary>
    public void ToggleSticks(bool isActive)
    {
        foreach (SceneObject mark in _marks.SelectMany(static marks => marks))
        {
            if (mark.Exists())
                mark.Active = isActive;
        }
    }

    public void RemoveSticks()
    {
        foreach (Queue<SceneObject> marks in _marks)
        {
            while (marks.TryDequeue(out SceneObject? mark))
                SceneNodeManager.ObjectDestroy(mark);
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        foreach (Queue<SceneObject> marks in _marks)
            marks.Clear();
    }

    private void Place(DirectHitContext hit, DamageStickType kind, float size)
    {
        // Leave no marks on a shield: it is not a part of the vehicle, and other vehicles reuse it.
        if (hit.hitBaseArmor.Transform.Root != transform!.Root)
            return;

        if (CommonDataManager.Instance.GetBaseGraphic().isDamageStick != EToggleOption.opened || hit.hitBaseArmor.Transform.Parent is not { } part)
            return;

        Queue<SceneObject> marks = _marks[(int)kind];
        if (marks.Count < MaxSpritesPerType)
        {
            marks.Enqueue(Make(kind, hit.HitPoint, hit.HitNormal, part, size));
            return;
        }

        // A mark that was removed with a lost part is not replaced until the next hit.
        SceneObject oldest = marks.Dequeue();
        if (!oldest.Exists())
            return;

        DamageStickManager.Place(oldest.Transform, hit.HitPoint, hit.HitNormal, part, size);
        marks.Enqueue(oldest);
    }

    private static SceneObject Make(DamageStickType kind, Vector3 position, Vector3 normal, Transform part, float size) => kind switch
    {
        DamageStickType.Ricochet => DamageStickManager.Instance.ApplyRicochetStick(position, normal, part, size),
        DamageStickType.NotPenetrate => DamageStickManager.Instance.ApplyNotPenetrateStick(position, normal, part, size),
        _ => DamageStickManager.Instance.ApplyStick(position, normal, part, size)
    };
}
