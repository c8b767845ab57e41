namespace Vantrel.Core;

/// <summary>
/// Checked handle to a pooled weapon, for shells, fires and damage records that may outlast it. After the
/// death of its tank, the same object may serve another one and must not answer for the shots of the first.
/// </summary>
public readonly struct WeaponHandle(IBaseFireSystem? weapon)
{
    private readonly IBaseFireSystem? _weapon = weapon;
    private readonly BaseInitSystem? _unit = weapon?.baseInitSystem;

    /// <summary>The weapon; null without one, or once it is gone.</summary>
    public IBaseFireSystem? Weapon => _weapon?.baseInitSystem == _unit ? _weapon : null;
}
