namespace Vantrel.Core;

/// <summary>Makes the cards of a strip, and uses them again.</summary>
internal sealed class HorizontalVehicleCardBinder(TemplateSlot template, Action<VehicleInfo> onClicked)
{
    private readonly Stack<VehicleCard> _cardPool = [];

    public VehicleCard Bind(VehicleInfo vehicleInfo)
    {
        VehicleCard card = _cardPool.TryPop(out VehicleCard? pooled) ? pooled : new VehicleCard(template, onClicked);
        card.Show(vehicleInfo);
        return card;
    }

    public void Recycle(VehicleCard card) => _cardPool.Push(card);
}
