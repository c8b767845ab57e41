namespace Vantrel.Core;

/// <summary>A part of a unit that listens to the player's keys while the player drives the unit.</summary>
public interface IPawnInputBinding
{
    void BindPlayerInput(PlayerInputBinder binder);
}
