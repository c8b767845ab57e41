namespace Vantrel.Core;

/// <summary>Where a unit comes into the battle.</summary>
[LuaApi]
public enum ESpawnPointType { OnGround = 0, OnWater = 1, InAirport = 2, InAir = 3 }

[LuaApi]
public enum EMapSupportVehicleType { Ground = 0, Ship = 1, Aero = 2 }

public enum EModelQuality { HighQuality = 1, LowQuality = 2 }

/// <summary>Classes of vehicles.</summary>
public enum VehicleType { LT = 0, MT = 1, HT = 2, TD = 3, SPG = 4, Fighter = 5, MBT = 6, Wheels = 7 }

/// <summary>The type of controller that moves a vehicle.</summary>
public enum EGroundControlType { TrackController = 0, MechController = 1, Ship = 4, Lua = 5, Aero = 6 }
