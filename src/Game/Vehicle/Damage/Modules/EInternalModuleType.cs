/*
 * Sorts internal modules into kinds that select their name, icon, colour and compatible systems;
 * values must stay below 0x100, because GetModuleKey stores the crew role flags from that bit
 * upwards.
 */
namespace Vantrel.Core;

/// <summary>Types of modules of vehicles, aircraft and soldiers.</summary>
public enum EInternalModuleType
{
    Transmission = 1, Engine = 2, HeatSink = 3, OilTank = 4, Traversing = 5, Breech = 6, Elevator = 7, Sighting = 8, AmmoShell = 9,
    Crew = 10, InternalArmor = 12, Radiator = 13, AutoReloader = 14, OilPipline = 15, SurfaceControlRope = 16, WingSurface = 17,
    Barrel = 18, MainStructure = 19, WheelOrTrack = 20, Bulkhead = 21,
    DriverControl = 22, FireControl = 23, RadioStation = 24, ElectronicSystem = 25,
    Head = 100, Heart = 101, Torso = 102, Leg = 103, Arm = 104
}
