namespace Vantrel.Core;

/// <summary>
/// Online features: rooms, battles and the workshop. Implemented in an assembly to which the game has no reference. The entry point must
/// register the implementation before the game starts; without one, these features are missing.
/// </summary>
public interface IOnlineLayer
{
    static IOnlineLayer? Registered { get; set; }

    /// <summary>Registers the controllers of the online screens.</summary>
    void AddScreens(Dictionary<UDocUIEnum, Type> documents);

    void AddGarageParts(GarageXmlCtrl garage);
}
