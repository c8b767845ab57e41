using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A part of a section that moves, glows or sounds by itself in the game, and therefore gets a node of its own.</summary>
/// <param name="At">Where that node stands in the vehicle.</param>
/// <param name="Shape">What is seen of it, around that place; may be empty.</param>
public abstract record Equipment(Vector3 At, ChartMesh Shape);

/// <summary>The commander's lid. It turns about its hinge, which lies behind the middle of the rim.</summary>
/// <param name="Ajar">Degrees by which it stays open when it is closed.</param>
public sealed record HatchLid(Vector3 At, ChartMesh Shape, Vector3 Rim, float Radius, float Ajar) : Equipment(At, Shape);

/// <param name="Yaw">0 for a light that shines forward.</param>
public sealed record LampGlass(Vector3 At, float Yaw, VehicleLightAttachment Light) : Equipment(At, new ChartMesh());

/// <param name="Raised">Degrees about X by which it stands up in the water.</param>
public sealed record WaveShield(Vector3 At, ChartMesh Shape, float Raised) : Equipment(At, Shape);

/// <summary>Swings open by so many degrees about X: while the vehicle swims, or for a moment after each shot.</summary>
public sealed record SwingingFlap(Vector3 At, ChartMesh Shape, float Open, EVehicleEventType Cause) : Equipment(At, Shape);

/// <summary>Ammunition of the main gun that one can see.</summary>
/// <param name="Muzzle">It flies off with the shots from this one; null if it only comes and goes.</param>
public sealed record ShownRounds(Vector3 At, ChartMesh Shape, int? Muzzle) : Equipment(At, Shape);

/// <summary>Hangs from its place, and swings with the sea.</summary>
public sealed record ShipsBell(Vector3 At, ChartMesh Shape) : Equipment(At, Shape);

/// <summary>A turbine that runs beside the engine.</summary>
public sealed record AuxiliaryEngine(Vector3 At) : Equipment(At, new ChartMesh());

/// <summary>Where the model that <see cref="InteriorJob"/> makes is hung.</summary>
public sealed record InteriorPlace(Vector3 At) : Equipment(At, new ChartMesh());

/// <summary>Active protection: tubes that are fixed, or a head that turns.</summary>
/// <param name="Yaw">Degrees to the right of the middle of what it covers.</param>
/// <param name="Muzzles">From its place.</param>
public sealed record ProtectionLauncher(Vector3 At, ChartMesh Shape, float Yaw, bool Turns, Vector3[] Muzzles) : Equipment(At, Shape);

/// <summary>Moved by a behaviour of the mod.</summary>
public sealed record ScriptedPart(Vector3 At, ChartMesh Shape, string Script) : Equipment(At, Shape);
