namespace Vantrel.Core;

/// <summary>Makes the cards of a strip, and uses them again.</summary>
/// <param name="template">Their markup.</param>
/// <param name="onClicked">Gets the vehicle, and 2 for the second of two quick clicks.</param>
internal sealed class HorizontalVehicleCardBinder(TemplateSlot template, Action<VehicleInfo, int> onClicked)
{
    private readonly Stack<VehicleCard> _cardPool = [];

    public VehicleCard Bind(VehicleInfo vehicleInfo)
    {
        VehicleCard card = _cardPool.TryPop(out VehicleCard? pooled) ? pooled : new VehicleCard(template, vehicle => onClicked(vehicle, 1), vehicle => onClicked(vehicle, 2));
        card.Show(vehicleInfo);
        return card;
    }

    public void Recycle(VehicleCard card) => _cardPool.Push(card);
}
