namespace Vantrel.Core;

/// <summary>Damage to a module; higher values are worse.</summary>
public enum InternalModuleState { Good = 1, Slight = 2, Middle = 3, Critical = 4, Serious = 5, Destroyed = 6 }

public enum EModuleRepairType { Point = 0, Manual = 1, Auto = 2 }

public enum ECrewType { Commander = 1, Driver = 2, Gunner = 3, Radioman = 4, Reloader = 5 }
