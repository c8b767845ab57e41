namespace Vantrel.Core.FPS;

/// <summary>The capsules of a soldier in the colours of their states. He has no armour to show around them.</summary>
public sealed class ArmyModuleDisplayManager : BaseModuleDisplayManager;
