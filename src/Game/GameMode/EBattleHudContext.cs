namespace Vantrel.Core;

/// <summary>The kind of view. The battle HUD shows and hides its parts accordingly.</summary>
public enum EBattleHudContext { Driving = 0, Killcam = 1, FreeCamera = 2, Observer = 3, RtsCommand = 4, Photo = 5 }
