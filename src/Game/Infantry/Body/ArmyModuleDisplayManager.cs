namespace Vantrel.Core.FPS;

/// <summary>Shows the capsules of a soldier in the colours of their states. Unlike a tank, he has no armour to show around them.</summary>
public sealed class ArmyModuleDisplayManager : BaseModuleDisplayManager;
