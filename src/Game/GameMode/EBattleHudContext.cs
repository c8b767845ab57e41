namespace Vantrel.Core;

/// <summary>What the player looks at. The displays of a battle show and hide themselves accordingly.</summary>
public enum EBattleHudContext { Driving = 0, Killcam = 1, FreeCamera = 2, Observer = 3, RtsCommand = 4, Photo = 5 }
