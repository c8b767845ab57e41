namespace Vantrel.Core.Data;

/// <summary>Armour over the opening at a slot, such as a turret ring. Hidden while the part that fits the opening is mounted.</summary>
public sealed class DIYSlotCover : SceneComponent
{
    public int slot;
    public string fittingItemGuid = "";
}
