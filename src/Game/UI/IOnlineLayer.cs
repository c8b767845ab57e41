namespace Vantrel.Core;

/// <summary>
/// Online features: rooms, battles and the workshop. Implemented in an assembly above the game, which does not know it. The entry point
/// must register it before the game starts; without it, the game is offline only.
/// </summary>
public interface IOnlineLayer
{
    static IOnlineLayer? Registered { get; set; }

    /// <summary>Registers the controllers of its screens.</summary>
    void AddScreens(Dictionary<UDocUIEnum, Type> documents);

    void AddGarageParts(GarageXmlCtrl garage);
}
