namespace Vantrel.Core.Data;

public sealed class DIYGunReference : DIYBaseReference
{
    public SceneObject? FireForceFeedbackPoint;

    /// <summary>The nodes of each barrel.</summary>
    public List<SimpleFirePointTransform> fireTransformList = [];
    public SceneObject? defaultSlot;

    private readonly List<VehicleDIYFloatingTextComponent> _dumps = [];
    private readonly InitialValues _ffPointPositions = new();
    private readonly InitialValues _fireEffectPointPositions = new();

    /// <summary>Includes a default slot if the part has none, so that other parts can always be attached.</summary>
    public override Transform[] GetSlotTransforms()
    {
        if (slotTransforms.Length > 0)
            return slotTransforms;

        if (!defaultSlot.Exists())
        {
            defaultSlot = Scene.Create("Slot_Default", Transform);
            defaultSlot.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        }

        return [defaultSlot.Transform];
    }

    /// <summary>Moves the muzzles to this offset from their original position. A new offset replaces the previous one.</summary>
    public void SetFFPointOffset(Vector3 offset) => Move(static point => point.ffPoint, _ffPointPositions, offset);

    /// <summary>Offsets the muzzle flashes.</summary>
    public void SetFireEffectPointOffset(Vector3 offset) => Move(static point => point.fireEffectPoint, _fireEffectPointPositions, offset);

    /// <summary>Shows or hides labels on the gun's points in the workshop.</summary>
    public void PreviewDumps(bool isPreview)
    {
        if (isPreview && _dumps.Count == 0)
        {
            foreach (SimpleFirePointTransform point in fireTransformList)
            {
                if (point.ffPoint is { } muzzle)
                    _dumps.Add(CreateDump("FFPoint", muzzle));
                if (point.fireEffectPoint is { } flash)
                    _dumps.Add(CreateDump("FireEffectStartPoint", flash));
            }
        }

        _dumps.ForEach(dump => dump.SetVisibility(isPreview));
    }

    private void Move(Func<SimpleFirePointTransform, Transform?> choose, InitialValues initial, Vector3 offset)
    {
        for (int i = 0; i < fireTransformList.Count; i++)
        {
            if (choose(fireTransformList[i]) is { } point)
                point.LocalPosition = initial.Get(i, point.LocalPosition) + offset;
        }
    }
}
