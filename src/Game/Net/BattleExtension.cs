/*
 * Translates values between the game's own types and those of battle and lobby messages, holding
 * no state of its own. Vectors, camouflage, decals and gun marks are copied field by field into
 * new objects, except by Set, which overwrites an existing message. Enums are cast by number,
 * mostly after a range check and a shift of one. A number outside the known range meets one of two
 * ends, depending on the enum: Unknown builds an exception that the converter throws, or a fixed
 * fallback such as Off or Pulse takes its place.
 */
using Rooms = Network.Lobby;
using Wire = Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Extension;

/// <summary>
/// Converts the game's values to those of battle messages (<c>ToBattle</c>) and back (<c>ToQuelt</c>). In messages, most enum values are
/// one higher, since 0 means unspecified. Invalid values of other clients may throw.
/// </summary>
public static class BattleExtension
{
    public static Wire.Vector3 ToBattle(this Vector3 value) => new(value.X, value.Y, value.Z);
    public static Wire.Quaternion ToBattle(this Quaternion value) => new(value.X, value.Y, value.Z, value.W);
    /// <summary>
    /// Copies the components unchecked and needs a value that is not null; ToPoint is the variant
    /// that tests both first.
    /// </summary>
    public static Vector3 ToQuelt(this Wire.Vector3 value) => new(value.X, value.Y, value.Z);
    public static Quaternion ToQuelt(this Wire.Quaternion value) => new(value.X, value.Y, value.Z, value.W);

    /// <summary>Converts a vector from a message or a replay. Zero if it is not valid.</summary>
    public static Vector3 ToPoint(this Wire.Vector3? value) => Plausible.IsPosition(value) ? value!.ToQuelt() : Vector3.Zero;

    /// <summary>
    /// Writes into the message that the caller already holds, so no new one is created and everyone
    /// who refers to it sees the new numbers.
    /// </summary>
    public static void Set(this Wire.Vector3 target, Vector3 value) => target.Set(value.X, value.Y, value.Z);
    public static void Set(this Wire.Quaternion target, Quaternion value) => target.Set(value.X, value.Y, value.Z, value.W);

    /// <summary>
    /// Must list the same fields as ToQuelt below: one that is missing on either side arrives with
    /// its default value.
    /// </summary>
    public static Wire.VehicleCamouflageState ToBattle(this VehicleCamoData camo)
    {
        var state = new Wire.VehicleCamouflageState
        {
            SpringCamo = camo.springCamo,
            SummerCamo = camo.summerCamo,
            WinterCamo = camo.winterCamo,
            SpringDirtRange = camo.springDirtRange,
            SummerDirtRange = camo.summerDirtRange,
            WinterDirtRange = camo.winterDirtRange,
            SpringCamoIntensity = camo.springCamoIntensity,
            SummerCamoIntensity = camo.summerCamoIntensity,
            WinterCamoIntensity = camo.winterCamoIntensity
        };
        // The colours go into the list that the message already has. Channel and season travel as
        // plain integers with the game's own numbers, without the shift by one that the message
        // enums need.
        state.CamoMaskColors.AddRange(camo.camoMaskColors.Select(static own => new Wire.CamoMaskColorState
        {
            Channel = (int)own.camoChannel,
            R = own.camoColor.R,
            G = own.camoColor.G,
            B = own.camoColor.B,
            A = own.camoColor.A,
            Season = (int)own.camoSeason
        }));
        return state;
    }

    /// <summary>
    /// The way back from ToBattle. ConvertAll builds a new list of new colour records, so later
    /// changes to the message's list do not reach the result. Channel and season are cast straight
    /// back, again without a shift.
    /// </summary>
    public static VehicleCamoData ToQuelt(this Wire.VehicleCamouflageState state) => new()
    {
        springCamo = state.SpringCamo,
        summerCamo = state.SummerCamo,
        winterCamo = state.WinterCamo,
        springDirtRange = state.SpringDirtRange,
        summerDirtRange = state.SummerDirtRange,
        winterDirtRange = state.WinterDirtRange,
        springCamoIntensity = state.SpringCamoIntensity,
        summerCamoIntensity = state.SummerCamoIntensity,
        winterCamoIntensity = state.WinterCamoIntensity,
        camoMaskColors = state.CamoMaskColors.ConvertAll(static own => new VehicleCamoMaskColor
        {
            camoChannel = (eCamoChannel)own.Channel,
            camoColor = new Color(own.R, own.G, own.B, own.A),
            camoSeason = (MapData.Season)own.Season
        })
    };

    /// <summary>
    /// The sequence is lazy: slots are read when the caller enumerates it, and a second enumeration
    /// creates new messages. Copy it into a list if the decals may change in between.
    /// </summary>
    public static IEnumerable<Wire.VehicleDecalSlotState> ToBattle(this VehicleDecalPlacementData decals) => decals.slots.Select(static slot => new Wire.VehicleDecalSlotState
    {
        SlotId = slot.slotId,
        DecalGuid = slot.decalGuid,
        ItemGuid = slot.itemGuid,
        AttachedIndex = slot.attachedIndex,
        LocalPosition = slot.localPosition.ToBattle(),
        LocalEulerAngles = slot.localEulerAngles.ToBattle(),
        LocalScale = slot.localScale.ToBattle()
    });

    /// <summary>
    /// Runs through the sequence at once and stores the result. Vectors can be absent from a
    /// message: position and angles then become zero, but scale becomes one, since a scale of zero
    /// would shrink the decal to nothing.
    /// </summary>
    public static VehicleDecalPlacementData ToQuelt(this IEnumerable<Wire.VehicleDecalSlotState> slots) => new()
    {
        slots =
        [
            .. slots.Select(static slot => new VehicleDecalPlacementData.SlotData
            {
                slotId = slot.SlotId,
                decalGuid = slot.DecalGuid,
                itemGuid = slot.ItemGuid,
                attachedIndex = slot.AttachedIndex,
                localPosition = new SerializeVector3(slot.LocalPosition?.ToQuelt() ?? Vector3.Zero),
                localEulerAngles = new SerializeVector3(slot.LocalEulerAngles?.ToQuelt() ?? Vector3.Zero),
                localScale = new SerializeVector3(slot.LocalScale?.ToQuelt() ?? Vector3.One)
            })
        ]
    };

    /// <summary>
    /// Copies each value as it is, and ToQuelt below mirrors it; a new field has to be added to
    /// both to survive the trip.
    /// </summary>
    public static Wire.VehicleGunMarkState ToBattle(this VehicleGunMarkData mark) => new()
    {
        GunMarkDataGuid = mark.gunMarkDataGuid,
        VariantIndex = mark.variantIndex,
        ForwardOffset = mark.forwardOffset,
        Scale = mark.scale,
        VerticalOffset = mark.verticalOffset
    };

    public static VehicleGunMarkData ToQuelt(this Wire.VehicleGunMarkState state) => new()
    {
        gunMarkDataGuid = state.GunMarkDataGuid,
        variantIndex = state.VariantIndex,
        forwardOffset = state.ForwardOffset,
        scale = state.Scale,
        verticalOffset = state.VerticalOffset
    };

    /// <summary>Converts a team. Throws for the numbered teams of offline modes, which messages do not have.</summary>
    public static Wire.ETeam ToBattle(this TeamManager.Team team) =>
        team is >= TeamManager.Team.red and <= TeamManager.Team.none ? (Wire.ETeam)(team + 1) : throw Unknown(team);

    /// <summary>
    /// Undoes the shift, so the number 2 in a message becomes 1 here. Teams have no fallback: a
    /// number outside the range from red to none throws, so callers that read messages must expect
    /// it.
    /// </summary>
    public static TeamManager.Team ToQuelt(this Wire.ETeam team) =>
        team is >= Wire.ETeam.ETeamRed and <= Wire.ETeam.ETeamNone ? (TeamManager.Team)(team - 1) : throw Unknown(team);

    /// <summary>
    /// Checks the range before subtracting, so an unspecified stage throws and does not become a
    /// stage numbered -1.
    /// </summary>
    public static ECaptureStage ToQuelt(this Wire.ECaptureStage stage) =>
        stage is >= Wire.ECaptureStage.ECaptureStageNone and <= Wire.ECaptureStage.ECaptureStageOwn ? (ECaptureStage)(stage - 1) : throw Unknown(stage);

    /// <summary>Converts the cause of a knock-out. A burned-out vehicle becomes "unspecified", since messages have no value for it.</summary>
    public static Wire.EModuleKnockDownType ToBattle(this ModuleKnockdownType type) =>
        type is >= ModuleKnockdownType.none and <= ModuleKnockdownType.main_structure ? (Wire.EModuleKnockDownType)(type + 1) : 0;

    /// <summary>
    /// Unspecified becomes none, so a cause that ToBattle could not express comes back as none and
    /// not as an error. Numbers above the last known cause, and negative ones, still throw.
    /// </summary>
    public static ModuleKnockdownType ToQuelt(this Wire.EModuleKnockDownType type) => type switch
    {
        Wire.EModuleKnockDownType.EModuleKnockDownTypeUnspecified => ModuleKnockdownType.none,
        > 0 and <= Wire.EModuleKnockDownType.EModuleKnockDownTypeMainStructure => (ModuleKnockdownType)(type - 1),
        _ => throw Unknown(type)
    };

    /// <summary>
    /// The check comes before the shift: a defined value 2 is sent as 3, while an undefined one is
    /// sent as 0, unspecified, and does not throw.
    /// </summary>
    public static Wire.EBulletApplyDamageType ToBattle(this BulletApplyDamageType type) =>
        Enum.IsDefined(type) ? (Wire.EBulletApplyDamageType)(type + 1) : 0;

    public static Wire.EBulletHitArmorType ToBattle(this BulletHitArmorType type) => Enum.IsDefined(type) ? (Wire.EBulletHitArmorType)(type + 1) : 0;

    /// <summary>
    /// Module states have the same numbers on both sides, so there is no shift here or in ToQuelt
    /// below. Adding one would turn each state into its neighbour.
    /// </summary>
    public static Wire.EModuleState ToBattle(this InternalModuleState state) => Enum.IsDefined(state) ? (Wire.EModuleState)state : 0;

    /// <summary>
    /// An unspecified state counts as an intact module; numbers beyond destroyed, or below zero,
    /// throw.
    /// </summary>
    public static InternalModuleState ToQuelt(this Wire.EModuleState state) => state switch
    {
        Wire.EModuleState.EModuleStateUnspecified => InternalModuleState.Good,
        > 0 and <= Wire.EModuleState.EModuleStateDestroyed => (InternalModuleState)state,
        _ => throw Unknown(state)
    };

    /// <summary>
    /// Matched by name, not by number, so the two enums may be numbered independently. A type other
    /// than ground or aviation is sent as unspecified.
    /// </summary>
    public static Rooms.EVehicleType ToBattle(this VehicleInfo.Type type) => type switch
    {
        VehicleInfo.Type.Ground => Rooms.EVehicleType.EVehicleTypeGround,
        VehicleInfo.Type.Aviation => Rooms.EVehicleType.EVehicleTypeFlight,
        _ => Rooms.EVehicleType.EVehicleTypeUnspecified
    };

    /// <summary>
    /// ToLobby below is the way back. An undefined type is sent as 0, which ToLobby reads as on the
    /// ground.
    /// </summary>
    public static Rooms.ESpawnPointType ToBattle(this ESpawnPointType type) => Enum.IsDefined(type) ? (Rooms.ESpawnPointType)(type + 1) : 0;

    /// <summary>Converts the type of a spawn point. Old clients leave it unspecified, which means on the ground.</summary>
    public static ESpawnPointType ToLobby(this Rooms.ESpawnPointType type) => type switch
    {
        Rooms.ESpawnPointType.ESpawnPointTypeUnspecified => ESpawnPointType.OnGround,
        > 0 and <= Rooms.ESpawnPointType.ESpawnPointTypeInAir => (ESpawnPointType)(type - 1),
        _ => throw Unknown(type)
    };

    /// <summary>
    /// The fallback is chosen before the shift, so an undefined type is sent as explosive and the
    /// message never carries unspecified for it.
    /// </summary>
    public static Wire.EDamageReplayShellPointType ToBattle(this EShellPointType type) =>
        (Wire.EDamageReplayShellPointType)((Enum.IsDefined(type) ? type : EShellPointType.Explosive) + 1);

    /// <summary>
    /// IsDefined alone would let 0 through, since unspecified is a defined value, and the
    /// subtraction would give -1. The test for more than 0 sends it to the fallback, explosive.
    /// </summary>
    public static EShellPointType ToQuelt(this Wire.EDamageReplayShellPointType type) => Enum.IsDefined(type) && type > 0 ? (EShellPointType)(type - 1) : EShellPointType.Explosive;

    /// <summary>
    /// Work modes keep their numbers in both directions, unlike the signal modes below. Undefined
    /// ones are sent as 0 and read as off.
    /// </summary>
    public static Wire.ERadarWorkMode ToBattle(this ERadarWorkMode mode) => Enum.IsDefined(mode) ? (Wire.ERadarWorkMode)mode : 0;
    public static ERadarWorkMode ToQuelt(this Wire.ERadarWorkMode mode) => Enum.IsDefined(mode) ? (ERadarWorkMode)mode : ERadarWorkMode.Off;

    public static Wire.ERadarSignalMode ToBattle(this ERadarSignalMode mode) => Enum.IsDefined(mode) ? (Wire.ERadarSignalMode)(mode + 1) : 0;
    /// <summary>
    /// A message value of 1 becomes 0 here; 0 and undefined numbers become pulse, so unknown input
    /// does not throw.
    /// </summary>
    public static ERadarSignalMode ToQuelt(this Wire.ERadarSignalMode mode) => Enum.IsDefined(mode) && mode > 0 ? (ERadarSignalMode)(mode - 1) : ERadarSignalMode.Pulse;

    public static Wire.ERWRThreatType ToBattle(this ERWRThreatType type) => Enum.IsDefined(type) ? (Wire.ERWRThreatType)(type + 1) : 0;
    /// <summary>
    /// Follows the same pattern as the signal modes, with search as the fallback.
    /// </summary>
    public static ERWRThreatType ToQuelt(this Wire.ERWRThreatType type) => Enum.IsDefined(type) && type > 0 ? (ERWRThreatType)(type - 1) : ERWRThreatType.Search;

    /// <summary>
    /// Returns the exception, so that callers can write it after throw inside an expression. The
    /// enum's name stands in for the parameter name: a bad Wire.ETeam is reported as "ETeam"
    /// together with its number.
    /// </summary>
    private static ArgumentOutOfRangeException Unknown<T>(T value) => new(typeof(T).Name, value, null);
}
