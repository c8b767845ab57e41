namespace Vantrel.Core.GameMode.VehicleDIY;

public enum ESymmetryAxis { XAxis = 0, YAxis = 1, ZAxis = 2 }

/// <summary>
/// Adds a mirrored copy of a part on the same slot, without its children. Left and right are swapped about the centre of the parent part,
/// since the slot may lie at its side. The other axes are mirrored about the slot: otherwise the copy could end up below the ground.
/// </summary>
public sealed class VehicleDIYSymmetryCommand : VehicleDIYBaseCommand
{
    private readonly ESymmetryAxis _axis;
    private readonly DIYUserDefined.Rule _symmetryRule;

    public VehicleDIYSymmetryCommand(ESymmetryAxis symmetryAxis, DIYUserDefined.Rule rule)
    {
        _axis = symmetryAxis;
        _symmetryRule = rule.GetDeepCopied();
        (_symmetryRule.ruleGuid, _symmetryRule.isMain) = (NewGuid(), false);
        if (symmetryAxis is < ESymmetryAxis.XAxis or > ESymmetryAxis.ZAxis)
            return;

        int axis = (int)symmetryAxis;
        _symmetryRule.deltaPos = Flipped(_symmetryRule.deltaPos, axis);
        _symmetryRule.localEulerAngles = new SerializeVector3(MirroredAngles(_symmetryRule.localEulerAngles.ToVector3(), axis));
        if (VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.SymmetryWithScale, false))
            _symmetryRule.scaleSize = Flipped(_symmetryRule.scaleSize, axis);
    }

    public override long AddedBytes => BytesOf(_symmetryRule);

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        if (!isReDo && _axis == ESymmetryAxis.XAxis)
            _symmetryRule.deltaPos.x += 2 * FindMiddle(gameMode);
        gameMode.RunEdit(GetName(), async () =>
        {
            await Add(gameMode, [_symmetryRule]);
            if (IsPastedSelected())
                gameMode.PickInHierarchy(_symmetryRule.ruleGuid);
        });
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => gameMode.RunEdit(GetName(), () => Remove(gameMode, [_symmetryRule]));
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYSymmetryCommand);

    /// <summary>X position of the parent part's centre, relative to the slot.</summary>
    private float FindMiddle(VehicleDIYGameMode gameMode) =>
        gameMode.GetBinding(_symmetryRule.parentRuleGuid) is { instanceObject: { } carrier } binding && binding.runtimeSlotInfos.ElementAtOrDefault(_symmetryRule.targetSlotIndex).slotTransform is { } slot
            ? slot.ToLocal(carrier.Transform.Position).X
            : 0;

    private static SerializeVector3 Flipped(SerializeVector3 vector, int axis)
    {
        Vector3 flipped = vector.ToVector3();
        flipped[axis] = -flipped[axis];
        return new SerializeVector3(flipped);
    }

    /// <summary>The angles of the mirrored copy, from 0 to 360.</summary>
    private static Vector3 MirroredAngles(Vector3 angles, int axis)
    {
        Quaternion rotation = Turn.Euler(angles.X, angles.Y, angles.Z);
        rotation[axis] = -rotation[axis];
        rotation.W = -rotation.W;
        Vector3 mirrored = Turn.Angles(rotation);
        return new Vector3(WrapAngle(mirrored.X), WrapAngle(mirrored.Y), WrapAngle(mirrored.Z));

        static float WrapAngle(float angle) => (angle % 360 + 360) % 360;
    }
}
