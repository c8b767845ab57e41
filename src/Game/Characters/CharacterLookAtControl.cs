namespace Vantrel.Core;

/// <summary>Where a person looks, as two angles from straight ahead: yaw to the right and pitch upwards.</summary>
public sealed class CharacterLookAtControl(Transform root, Animator? animator)
{
    private const float GazeDistance = 10;

    private Vector2 _headInput;

    public void SetHeadInput(float yaw, float pitch) => _headInput = new Vector2(yaw, pitch);

    /// <summary>Yaw and pitch of a place in the world.</summary>
    public Vector2 GetHeadInputFromWorld(Vector3 point)
    {
        Vector3 offset = root.DirectionToLocal(point - root.Position);
        return offset.Length() > 1e-5f ? new Vector2(MathF.Atan2(offset.X, offset.Z), MathF.Atan2(offset.Y, float.Hypot(offset.X, offset.Z))) * Turn.ToDegrees : default;
    }

    public void OnAnimatorIK(int layerIndex)
    {
        Vector3 direction = root.DirectionToWorld(Vector3.Transform(Vector3.UnitZ, Turn.Euler(-_headInput.Y, _headInput.X, 0)));
        animator?.SetLookAt(root.Position + direction * GazeDistance, weight: 1);
    }

    public void Reset() => _headInput = default;
}
