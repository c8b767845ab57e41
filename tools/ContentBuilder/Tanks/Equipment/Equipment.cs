using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A part of a section that needs a node of its own in the game, such as one that moves, glows or sounds.</summary>
/// <param name="At">Position of that node in the vehicle.</param>
/// <param name="Shape">Its visible shape, around that position; may be empty.</param>
public abstract record Equipment(Vector3 At, ChartMesh Shape);

/// <summary>The commander's lid. It turns about its hinge, which lies behind the middle of the rim.</summary>
/// <param name="Ajar">Degrees by which it stays open when it is closed.</param>
public sealed record HatchLid(Vector3 At, ChartMesh Shape, Vector3 Rim, float Radius, float Ajar) : Equipment(At, Shape);

/// <param name="Yaw">Direction of the light; 0 if it shines forward.</param>
public sealed record LampGlass(Vector3 At, float Yaw, VehicleLightAttachment Light) : Equipment(At, new ChartMesh());

/// <param name="Raised">The shield's angle about X in the water, in degrees.</param>
public sealed record WaveShield(Vector3 At, ChartMesh Shape, float Raised) : Equipment(At, Shape);

/// <summary>A flap that swings open about X by an angle in degrees: while the vehicle swims, or for a moment after each shot.</summary>
public sealed record SwingingFlap(Vector3 At, ChartMesh Shape, float Open, EVehicleEventType Cause) : Equipment(At, Shape);

/// <summary>Visible ammunition of the main gun.</summary>
/// <param name="Muzzle">The muzzle with whose shots it flies off; null if it is only shown and hidden.</param>
public sealed record ShownRounds(Vector3 At, ChartMesh Shape, int? Muzzle) : Equipment(At, Shape);

/// <summary>A bell that hangs from its position, and swings with the sea.</summary>
public sealed record ShipsBell(Vector3 At, ChartMesh Shape) : Equipment(At, Shape);

/// <summary>A turbine that runs beside the engine.</summary>
public sealed record AuxiliaryEngine(Vector3 At) : Equipment(At, new ChartMesh());

/// <summary>Position of the model that <see cref="InteriorJob"/> makes.</summary>
public sealed record InteriorPlace(Vector3 At) : Equipment(At, new ChartMesh());

/// <summary>Active protection: tubes that are fixed, or a head that turns.</summary>
/// <param name="Yaw">Direction of the middle of the sector that it covers, in degrees to the right.</param>
/// <param name="Muzzles">Positions of the muzzles, relative to the launcher's.</param>
public sealed record ProtectionLauncher(Vector3 At, ChartMesh Shape, float Yaw, bool Turns, Vector3[] Muzzles) : Equipment(At, Shape);

/// <summary>A part that a mod's script moves.</summary>
public sealed record ScriptedPart(Vector3 At, ChartMesh Shape, string Script) : Equipment(At, Shape);
