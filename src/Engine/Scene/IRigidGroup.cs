namespace Vantrel.Engine;

/// <summary>
/// Group of objects that move as one, as long as none moves against the others. Code that follows a vehicle with a hundred plates then
/// follows one object.
/// </summary>
internal interface IRigidGroup
{
    /// <summary>Called before an object of the group moves against its parent.</summary>
    void Detach(Transform mover);
}
