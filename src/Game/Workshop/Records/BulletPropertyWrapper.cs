namespace Vantrel.Core.Data;

/// <summary>The shells that the player has made for a gun.</summary>
public sealed class BulletPropertyWrapper : ToggleableProperty<List<BaseBulletProperty>>
{
    public BulletPropertyWrapper() => value = [];
}
