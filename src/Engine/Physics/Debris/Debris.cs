namespace Vantrel.Engine;

/// <summary>
/// Simulates the meshes on its object's children as tumbling boxes. They are cosmetic: vehicles push them, and they push only each other.
/// Disabling the component puts the pieces back together.
/// </summary>
public sealed class Debris : SceneComponent
{
    /// <summary>Seconds after the burst at which the pieces begin to shrink, and at which nothing is left of them.</summary>
    public float ShrinksAt = 4, EndsAt = 5;

    private (Transform Node, Vector3 Position, Quaternion Rotation)[] _homes = [];

    /// <param name="push">The velocity of what has hit it.</param>
    /// <param name="groundLayers">Layers of the ground that the pieces fall on, as a mask.</param>
    /// <param name="pusherLayers">Box colliders of these layers shove them aside.</param>
    public void Burst(Vector3 push, int groundLayers, int pusherLayers) => Object.Host.Service<DebrisWorld>().Add(this, push, groundLayers, pusherLayers);

    protected override void OnCreated() => _homes = [.. Transform.Children.Select(static piece => (piece, piece.LocalPosition, piece.LocalRotation))];

    protected override void OnDisabled()
    {
        Object.Host.Service<DebrisWorld>().Remove(this);
        foreach ((Transform node, Vector3 position, Quaternion rotation) in _homes)
        {
            if (!node.Object.IsGone)
                (node.LocalPosition, node.LocalRotation, node.LocalScale) = (position, rotation, Vector3.One);
        }
    }
}
