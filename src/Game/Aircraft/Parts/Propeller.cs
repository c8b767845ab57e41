/*
 * Turns the pivot by the rpm at each Show and swaps blades for a disc; unless both models are
 * given, only the turning remains.
 */
namespace Vantrel.Core;

/// <summary>Visuals of an engine: rotating blades, and a disc at high speed.</summary>
internal sealed class Propeller
{
    private const float DegreesPerSecondAtOneRpm = 6;

    private readonly Transform? _pivot;
    private readonly Vector3 _axis;
    private readonly MeshRenderer? _blades;
    private readonly SceneObject? _disc;

    public Propeller(Transform? pivot, Vector3 axis, SceneObject? blades, SceneObject? disc)
    {
        (_pivot, _axis) = (pivot, axis);
        if (blades is null || disc is null)
            return;

        (_blades, _disc) = (blades.Get<MeshRenderer>(), disc);
        // As a child, the disc moves with the blades, so Show disables just their renderer and not
        // their object.
        disc.Transform.SetParent(blades.Transform);
    }

    public void Show(float rpm, bool isBlurred, bool keepsBlades, float dt)
    {
        _blades?.Enabled = !isBlurred || keepsBlades;
        _disc?.Active = isBlurred;
        // At 600 rpm and 0.02 s, this adds 600 * 6 * 0.02 = 72 degrees. Normalizing keeps rounding
        // errors from building up.
        _pivot?.LocalRotation = Quaternion.Normalize(_pivot.LocalRotation * Turn.About(_axis, rpm * DegreesPerSecondAtOneRpm * dt));
    }
}
