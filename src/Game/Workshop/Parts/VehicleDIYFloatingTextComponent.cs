namespace Vantrel.Core;

/// <summary>Labels a point of the vehicle in the workshop. The screen draws the text at this point.</summary>
public sealed class VehicleDIYFloatingTextComponent : SceneComponent
{
    /// <summary>All visible labels.</summary>
    public static ObservedList<VehicleDIYFloatingTextComponent> Visible { get; } = [];

    [NotStored] public string text = "";

    public PropValue<bool> visibility { get; } = new();

    /// <summary>Changes the text. A visible label is hidden and shown again, since screens read the text only when a label appears.</summary>
    public void SetText(string newText)
    {
        if (newText == text)
            return;

        bool isVisible = visibility.Get();
        SetVisibility(false);
        text = newText;
        SetVisibility(isVisible);
    }

    public void SetVisibility(bool isVisible)
    {
        if (visibility.Get() == isVisible)
            return;

        visibility.Set(isVisible);
        if (isVisible)
            Visible.Add(this);
        else
            Visible.Remove(this);
    }

    protected override void OnRemoved() => SetVisibility(false);
}
