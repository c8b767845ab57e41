using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A card that shows one vehicle after the other. Its parts are looked up only once.</summary>
internal sealed class VehicleCard
{
    private readonly Icon _flag;
    private readonly Control _pinBadge;

    /// <param name="template">Its markup.</param>
    /// <param name="onClicked">Gets the vehicle that the card shows.</param>
    public VehicleCard(TemplateSlot template, Action<VehicleInfo> onClicked)
    {
        Root = template.Clone();
        Thumbnail = UDocUIUtil.FindElement<Icon>(Root, "thumb")!;
        _flag = UDocUIUtil.FindElement<Icon>(Root, "flag")!;
        _pinBadge = UDocUIUtil.FindElement<Control>(Root, "pin-badge")!;
        UDocUIUtil.OnClick(Root, () => onClicked(Vehicle!));
    }

    public Control Root { get; }

    /// <summary>Filled by whoever owns the card, when it is in sight.</summary>
    public Icon Thumbnail { get; }
    public VehicleInfo? Vehicle { get; private set; }

    public void Show(VehicleInfo vehicle, bool isPinned)
    {
        Vehicle = vehicle;
        VehicleCardHelper.ShowFlag(_flag, vehicle);
        _pinBadge.IsVisible = isPinned;
        VehicleCardHelper.BindBase(Root, vehicle.GetDisplayRank(), vehicle.GetDisplayName());
        VehicleCardHelper.BindModeBadge(Root, vehicle);
    }
}
