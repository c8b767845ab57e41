namespace Vantrel.Core.Data;

/// <summary>
/// A plate over an opening at a slot of a part, as the ring of a turret. It is away while the part hangs there that was made for
/// the opening, and closes it below any other.
/// </summary>
public sealed class DIYSlotCover : SceneComponent
{
    public int slot;
    public string fittingItemGuid = "";
}
