namespace Vantrel.Engine;

/// <summary>
/// Group of objects that move as one, as long as none moves against the others. Code that follows a hundred plates then follows one
/// object.
/// </summary>
internal interface IRigidGroup
{
    /// <summary>Separates an object and all below it from the rest of the group. Must be called before it moves against its parent.</summary>
    void Detach(Transform mover);
}
