namespace Vantrel.Core;

/// <summary>An object that listens to events from <see cref="AddListeners"/> until <see cref="RemoveListeners"/>. Its owner calls both.</summary>
public interface IEventHandler
{
    void AddListeners();
    void RemoveListeners();
}
