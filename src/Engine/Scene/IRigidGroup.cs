namespace Vantrel.Engine;

/// <summary>
/// Takes the objects of a tree as one piece as long as none moves against the others: whoever follows a vehicle with a hundred plates then
/// follows one object.
/// </summary>
internal interface IRigidGroup
{
    /// <summary>An object of the piece is about to move against the one above it.</summary>
    void Detach(Transform mover);
}
