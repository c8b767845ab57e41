using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.Tests;

/// <summary>The game's own vehicles, soldiers and weapons.</summary>
public static class Roster
{
    public const int Count = 36;

    /// <summary>Number of the designs that come with the game and stand in the garage.</summary>
    public const int Examples = 3;

    public static readonly string[] Boats = ["s100", "elco80", "pr1124"], Mechs = ["bastion", "kestrel"], Wheeled = ["sdkfz234_2", "bm21", "osa"], Amphibians = ["pt76"];
    public static readonly string[] Aircraft = ["bf109g", "il2", "ju88", "f4f", "mig29", "mi24"];
    public static readonly string[] Soldiers = ["brandt", "keller", "vogel", "sokolov", "gromov", "aliev"];
    public static readonly string[] Weapons = ["mp40", "tt33", "p38", "ppsh41", "stg44", "dp27", "svt40", "mosin", "ptrd", "panzerschreck"];

    /// <summary>Model GUIDs of all crew members who can fight on foot: those who have a model.</summary>
    public static string[] OnFoot => [.. CrewManager.Instance.GetCrews().Select(static crew => crew.vrmCharacterGuid).Where(static model => model.Length > 0)];

    /// <summary>The game's own ground vehicles and boats. The catalogue does not always list boats.</summary>
    public static VehicleInfo[] All =>
        [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Where(static info => info.type == VehicleInfo.Type.Ground && info is not AbstractDIYVehicleInfo)
            .Union(VehicleInfoManager.Instance.ResolveVehicleGuids(Boats))];

    public static VehicleInfo[] Tracked => [.. All.ExceptBy([.. Boats, .. Mechs, .. Wheeled], static info => info.GetLoadGUID())];
}
