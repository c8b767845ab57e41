namespace Vantrel.Core;

/// <summary>
/// Rooms, online battles and the workshop. They are a program part above the game, which does not know them: whoever starts the game
/// registers them first, or it is played alone.
/// </summary>
public interface IOnlineLayer
{
    static IOnlineLayer? Registered { get; set; }

    /// <summary>Which controller runs which of its screens.</summary>
    void AddScreens(Dictionary<UDocUIEnum, Type> documents);

    void AddGarageParts(GarageXmlCtrl garage);
}
