using Slot = Vantrel.Core.VehicleDecalPlacementData.SlotData;

namespace Vantrel.Core.GameMode;

// Position, rotation and scale of decals. Axes are local: 0 to the right, 1 away from the surface, 2 up.
public sealed partial class DecalGameMode
{
    /// <summary>Limits for moving and rotating a decal after it was placed, in metres and degrees.</summary>
    public const float POSITION_OFFSET_MAX = 0.5f, ROTATION_OFFSET_MAX = 180;

    private const float DECAL_MIN_SCALE = 0.025f, DECAL_MAX_SCALE = 5, ITEM_MIN_SCALE = 0.1f, ITEM_MAX_SCALE = 1.25f;
    private const float RayLength = 50, ReseatLift = 0.025f;
    private const int MaxHits = 64;

    public static (float Min, float Max) GetScaleRange(EDecalType decalType) =>
        decalType == EDecalType.Decal ? (DECAL_MIN_SCALE, DECAL_MAX_SCALE) : (ITEM_MIN_SCALE, ITEM_MAX_SCALE);

    /// <summary>Clamps the scale to its limits. The depth of a flat decal is never scaled.</summary>
    public static Vector3 GetClampedScale(Vector3 scale, EDecalType decalType)
    {
        (float min, float max) = GetScaleRange(decalType);
        Vector3 clamped = Vector3.Clamp(scale, new Vector3(min), new Vector3(max));
        return decalType == EDecalType.Decal ? clamped with { Y = 1 } : clamped;
    }

    /// <summary>Normalizes an angle in degrees: the result is above -180, and at most 180.</summary>
    public static float NormalizeAngle(float angle) => angle - 360 * MathF.Ceiling((angle - 180) / 360);

    /// <summary>Finds the first armour plate or gun barrel along a ray. Other internal modules are skipped.</summary>
    /// <param name="isMeant">Returns false for hits to be skipped. Null skips none.</param>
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

    /// <summary>Places a decal where the ray hits. False if it hits no suitable surface, or if the decal does not exist.</summary>
    public bool RayCastDecalFromRay(int slotId, Ray ray) => TryHitPartOf(slotId, ray, out RayHit hit) && AlignFromHit(slotId, hit);

    /// <summary>
    /// Finds the surface under a ray for the slot's decal. A decal paints only the part that it is
    /// attached to, and would be invisible on other parts or on tracks. Attached objects can lie anywhere.
    /// </summary>
    public bool TryHitPartOf(int slotId, Ray ray, out RayHit hit)
    {
        Transform? part = TryGetSlotData(slotId, out Slot? slot) && slot.GetDecalType() == EDecalType.Decal ? slots.ElementAtOrDefault(slot.attachedIndex)?.Parent : null;
        return TryHitArmour(ray, out hit, part is null ? null : met =>
            BaseArmorMono.GetFromCollider(met.ColliderId) is not HitBox { hitBoxType: HitBox.EHitBoxType.TrackWheel } &&
            FindSlotIndexFromTransform(met.Collider?.Transform) is >= 0 and var own && slots[own].Parent == part);
    }

    /// <summary>Aligns a decal with the surface, upright as seen from the camera.</summary>
    public bool AlignFromHit(int slotId, RayHit hit) => Change(slotId, placed =>
    {
        Transform? eye = CamManager.Instance.GetGameCamera()?.Transform;
        Vector3 top = OnSurface(eye?.Up ?? Vector3.UnitY);
        placed.SetPose(hit.Point, Turn.Look(top.LengthSquared() < 0.001f ? OnSurface(eye?.Forward ?? Vector3.UnitZ) : top, hit.Normal));

        Vector3 OnSurface(Vector3 vector) => vector - hit.Normal * Vector3.Dot(vector, hit.Normal);
    });

    /// <summary>Projects a decal onto the plate of its part, towards the part's origin.</summary>
    public void AlignDecal(int slotId)
    {
        if (TryGetInstanceObject(slotId, out SceneObject? placed) && placed.Transform is { Parent: { } part } at)
            RayCastDecalFromRay(slotId, new Ray(at.Position + ReseatLift * at.Up, VectorMath.NormalizeOrZero(part.Position - at.Position)));
    }

    /// <param name="cumulativeOffset">Total offset along this axis, including this step. It is clamped to the limit.</param>
    /// <returns>The total offset after clamping; 0 if the decal does not exist.</returns>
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

    /// <param name="uniform">True to scale all axes.</param>
    public void ScaleDecal(int slotId, int axis, float scale, bool uniform) =>
        Change(slotId, placed => placed.LocalScale = uniform ? new Vector3(scale) : placed.LocalScale.WithElement(axis, scale));

    /// <summary>Stores the decal's current transform in its slot. Call it after changing the transform directly.</summary>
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
