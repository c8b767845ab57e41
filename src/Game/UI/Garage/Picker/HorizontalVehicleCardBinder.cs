using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Makes the cards of a strip, and uses them again.</summary>
internal sealed class HorizontalVehicleCardBinder(TemplateSlot template, Action<Control> onClicked)
{
    private readonly Stack<CardReferences> _cardPool = [];

    public CardReferences Bind(VehicleInfo vehicleInfo, IReadOnlySet<string> pinnedVehicles)
    {
        CardReferences parts = _cardPool.TryPop(out CardReferences? pooled) ? pooled : Create();
        FlagManager.Instance.TryGetFlagFromGuid(vehicleInfo.GetFlagGuid(), out Flag? flag);
        parts.FlagIcon.Sprite = UiSprite.Of(flag?.GetIconFromYear(vehicleInfo.GetVehicleProduceYear()));
        parts.FlagIcon.IsVisible = flag is not null;
        VehicleCardHelper.BindBase(parts.Card, vehicleInfo.GetDisplayRank(), vehicleInfo.GetDisplayName());
        VehicleCardHelper.BindModeBadge(parts.Card, vehicleInfo);
        parts.PinBadge.IsVisible = pinnedVehicles.Contains(vehicleInfo.GetVehicleName());
        return parts;
    }

    public void Recycle(CardReferences parts) => _cardPool.Push(parts);

    private CardReferences Create()
    {
        Control card = template.Clone();
        UDocUIUtil.OnClick(card, () => onClicked(card));
        return new CardReferences(
            card, UDocUIUtil.FindElement<Icon>(card, "thumb")!, UDocUIUtil.FindElement<Icon>(card, "flag")!, UDocUIUtil.FindElement<Control>(card, "pin-badge")!);
    }

    /// <summary>The parts of a card that are looked up only once.</summary>
    public sealed record CardReferences(Control Card, Icon Thumbnail, Icon FlagIcon, Control PinBadge);
}
