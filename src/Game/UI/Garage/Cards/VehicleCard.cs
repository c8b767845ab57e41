using Avalonia.Controls;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>A card that shows one vehicle after the other. Its parts are looked up only once.</summary>
internal sealed class VehicleCard
{
    private readonly Icon _flag;
    private readonly Control _pinBadge;
    private readonly TextBlock _name, _rank;

    /// <param name="template">Its markup.</param>
    /// <param name="onClicked">Gets the vehicle that the card shows.</param>
    public VehicleCard(TemplateSlot template, Action<VehicleInfo> onClicked)
    {
        Root = template.Clone();
        Thumbnail = UDocUIUtil.FindElement<Icon>(Root, "thumb")!;
        _flag = UDocUIUtil.FindElement<Icon>(Root, "flag")!;
        _pinBadge = UDocUIUtil.FindElement<Control>(Root, "pin-badge")!;
        _name = UDocUIUtil.FindElement<TextBlock>(Root, "name")!;
        _rank = UDocUIUtil.FindElement<TextBlock>(Root, "rank")!;
        UDocUIUtil.OnClick(Root, () => onClicked(Vehicle!));
    }

    public Control Root { get; }

    /// <summary>Filled by whoever owns the card, when it is in sight.</summary>
    public Icon Thumbnail { get; }
    public VehicleInfo? Vehicle { get; private set; }

    public void Show(VehicleInfo vehicle)
    {
        Vehicle = vehicle;
        VehicleCardHelper.ShowFlag(_flag, vehicle);
        _pinBadge.IsVisible = CommonDataManager.Instance.IsPinned(vehicle);
        (_rank.Text, _name.Text) = (vehicle.GetDisplayRank(), VehicleInfoManager.Instance.GetListName(vehicle));
        Color tint = vehicle.GetColor();
        _name.Foreground = new ImmutableSolidColorBrush(Avalonia.Media.Color.FromRgb(ToByte(tint.R), ToByte(tint.G), ToByte(tint.B)));
        VehicleCardHelper.BindModeBadge(Root, vehicle);
    }

    private static byte ToByte(float share) => (byte)MathF.Round(Math.Clamp(share, 0, 1) * byte.MaxValue);
}
