using Slot = Vantrel.Core.VehicleDecalPlacementData.SlotData;

namespace Vantrel.Core.GameMode;

// Where a decal lies, how it is turned and how large it is. Axes are its own: 0 to its right, 1 away from the surface, 2 to its top.
public sealed partial class DecalGameMode
{
    /// <summary>So far it may be moved and turned from where it was put.</summary>
    public const float POSITION_OFFSET_MAX = 0.5f, ROTATION_OFFSET_MAX = 180;

    private const float DECAL_MIN_SCALE = 0.025f, DECAL_MAX_SCALE = 5, ITEM_MIN_SCALE = 0.1f, ITEM_MAX_SCALE = 1.25f;
    private const float RayLength = 50, ReseatLift = 0.025f;
    private const int MaxHits = 64;

    public static (float Min, float Max) GetScaleRange(EDecalType decalType) =>
        decalType == EDecalType.Decal ? (DECAL_MIN_SCALE, DECAL_MAX_SCALE) : (ITEM_MIN_SCALE, ITEM_MAX_SCALE);

    /// <summary>How deep a decal reaches is never scaled.</summary>
    public static Vector3 GetClampedScale(Vector3 scale, EDecalType decalType)
    {
        (float min, float max) = GetScaleRange(decalType);
        Vector3 clamped = Vector3.Clamp(scale, new Vector3(min), new Vector3(max));
        return decalType == EDecalType.Decal ? clamped with { Y = 1 } : clamped;
    }

    /// <summary>Above -180 and up to 180.</summary>
    public static float NormalizeAngle(float angle) => angle - 360 * MathF.Ceiling((angle - 180) / 360);

    /// <summary>The first plate along a ray, or a barrel: that is a module, as if it lay inside.</summary>
    /// <param name="isMeant">Passes over other parts, if there is a choice.</param>
    public static bool TryHitArmour(Ray ray, out RayHit hit, Predicate<RayHit>? isMeant = null)
    {
        Span<RayHit> hits = new RayHit[MaxHits];
        foreach (RayHit met in hits[..Physics.RaycastAll(ray.Origin, ray.Direction, hits, RayLength, RayUtil.ArmourMask)])
        {
            hit = met;
            bool isSurface = met.Collider?.Object.Layer == SceneLayers.HitBoxLayer || BaseArmorMono.GetFromCollider(met.ColliderId) is InternalModule { moduleType: EInternalModuleType.Barrel };
            if (isSurface && (isMeant is null || isMeant(met)))
                return true;
        }

        hit = default;
        return false;
    }

    public bool RayCastDecal(int slotId, Vector2 screenPos) => CamManager.Instance.GetGameCamera() is { } camera && RayCastDecalFromRay(slotId, camera.ScreenRay(screenPos));

    /// <summary>False if the ray meets nothing that it could lie on, or there is nothing in the slot.</summary>
    public bool RayCastDecalFromRay(int slotId, Ray ray) => TryHitPartOf(slotId, ray, out RayHit hit) && AlignFromHit(slotId, hit);

    /// <summary>A decal paints only the part that it hangs on, and would not be seen on any other, nor on tracks. Things can lie anywhere.</summary>
    public bool TryHitPartOf(int slotId, Ray ray, out RayHit hit)
    {
        Transform? part = TryGetSlotData(slotId, out Slot? slot) && slot.GetDecalType() == EDecalType.Decal ? slots.ElementAtOrDefault(slot.attachedIndex)?.Parent : null;
        return TryHitArmour(ray, out hit, part is null ? null : met =>
            BaseArmorMono.GetFromCollider(met.ColliderId) is not HitBox { hitBoxType: HitBox.EHitBoxType.TrackWheel } &&
            FindSlotIndexFromTransform(met.Collider?.Transform) is >= 0 and var own && slots[own].Parent == part);
    }

    /// <summary>Lays it on the surface so that it stands upright for whoever looks at it now.</summary>
    public bool AlignFromHit(int slotId, RayHit hit) => Change(slotId, placed =>
    {
        Transform? eye = CamManager.Instance.GetGameCamera()?.Transform;
        Vector3 top = OnSurface(eye?.Up ?? Vector3.UnitY);
        placed.SetPose(hit.Point, Turn.Look(top.LengthSquared() < 0.001f ? OnSurface(eye?.Forward ?? Vector3.UnitZ) : top, hit.Normal));

        Vector3 OnSurface(Vector3 vector) => vector - hit.Normal * Vector3.Dot(vector, hit.Normal);
    });

    /// <summary>Lays it on the plate of its part that lies between it and the middle of that.</summary>
    public void AlignDecal(int slotId)
    {
        if (TryGetInstanceObject(slotId, out SceneObject? placed) && placed.Transform is { Parent: { } part } at)
            RayCastDecalFromRay(slotId, new Ray(at.Position + ReseatLift * at.Up, VectorMath.NormalizeOrZero(part.Position - at.Position)));
    }

    /// <param name="cumulativeOffset">How far it has been moved along this axis, with this step. What is too much is left out.</param>
    /// <returns>How far it has really been moved.</returns>
    public float MoveDecalLocal(int slotId, int axis, float delta, float cumulativeOffset)
    {
        float allowed = Math.Clamp(cumulativeOffset, -POSITION_OFFSET_MAX, POSITION_OFFSET_MAX);
        return Change(slotId, placed => placed.Position += placed.DirectionToWorld(Axis(axis)) * (delta + allowed - cumulativeOffset)) ? allowed : 0;
    }

    /// <inheritdoc cref="MoveDecalLocal"/>
    public float RotateDecalLocal(int slotId, int axis, float delta, float cumulativeOffset)
    {
        float allowed = Math.Clamp(cumulativeOffset, -ROTATION_OFFSET_MAX, ROTATION_OFFSET_MAX);
        return Change(slotId, placed => placed.LocalRotation *= Turn.About(Axis(axis), delta + allowed - cumulativeOffset)) ? allowed : 0;
    }

    /// <param name="uniform">The other axes follow.</param>
    public void ScaleDecal(int slotId, int axis, float scale, bool uniform) =>
        Change(slotId, placed => placed.LocalScale = uniform ? new Vector3(scale) : placed.LocalScale.WithElement(axis, scale));

    /// <summary>Writes down how it lies now. Whatever moves it ends with this.</summary>
    public void ApplyDecalPlacement(int slotId)
    {
        if (!TryGetSlotData(slotId, out Slot? slot) || !TryGetInstanceObject(slotId, out SceneObject? instance))
            return;

        Transform placed = instance.Transform;
        Vector3 angles = placed.LocalAngles;
        placed.LocalScale = GetClampedScale(placed.LocalScale, slot.GetDecalType());
        (slot.localPosition, slot.localScale) = (Stored(placed.LocalPosition), Stored(placed.LocalScale));
        slot.localEulerAngles = new SerializeVector3(NormalizeAngle(angles.X), NormalizeAngle(angles.Y), NormalizeAngle(angles.Z));
    }

    private static Vector3 Axis(int axis) => Vector3.Zero.WithElement(axis, 1);

    private bool Change(int slotId, Action<Transform> change)
    {
        if (!TryGetInstanceObject(slotId, out SceneObject? placed))
            return false;

        change(placed.Transform);
        ApplyDecalPlacement(slotId);
        return true;
    }
}
