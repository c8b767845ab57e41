namespace Vantrel.Core;

/// <summary>Pool of vehicle cards for a strip.</summary>
/// <param name="template">Template of a card.</param>
/// <param name="onClicked">Called with the vehicle and the click's number: 2 for the second click of a double click, otherwise 1.</param>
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
