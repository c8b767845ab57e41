using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Interface;

/// <summary>Possession of a pawn: its controller and behaviour, and the parts that are notified of a change.</summary>
/// <typeparam name="T">Type of the behaviours for this kind of pawn.</typeparam>
public sealed class PawnPossession<T> where T : class, IPawnBehavior
{
    private readonly List<IPawnControlledComponent> _controlledComs = [];
    private IPawn? _pawn;

    public IController? Controller { get; set; }
    public T? Behavior { get; set; }

    public void Setup(IPawn pawn) => _pawn = pawn;

    /// <summary>Gives the pawn to a controller. The caller then adds the new behaviour to the unit's entity.</summary>
    public T OnPossessedBy(IController controller, T behavior)
    {
        RemoveBehavior();
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanging();

        behavior.Pawn = _pawn;
        if (controller.IsPlayerController)
        {
            BaseInitSystem.MainPlayer = _pawn!.InitSystem;
            PlayerGameData.playerIdentity = _pawn.InitSystem?.GetIdentity();
        }

        Controller = controller;
        Behavior = behavior;
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanged();
        return behavior;
    }

    public void OnUnPossessed()
    {
        RemoveBehavior();
        Controller = null;
    }

    /// <summary>Call when the pawn has no controller any more: its parts reset their last input and stop reading the player's keys.</summary>
    public void NotifyControllerChanged()
    {
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanging();
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanged();
    }

    public void RemoveBehavior()
    {
        if (Behavior is GameComponent { Entity: { } entity } component)
            entity.Remove(component);
        Behavior = null;
    }

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class
    {
        behavior = Behavior as TBehavior;
        return behavior is not null;
    }

    public void RegisterControlledComponent(IPawnControlledComponent? component)
    {
        if (component is not null && !_controlledComs.Contains(component))
            _controlledComs.Add(component);
    }

    public void UnregisterControlledComponent(IPawnControlledComponent component) => _controlledComs.Remove(component);

    /// <summary>Clears everything without notifications, when the pawn returns to its pool.</summary>
    public void Reset()
    {
        Controller = null;
        Behavior = null;
        _pawn = null;
        _controlledComs.Clear();
    }
}
