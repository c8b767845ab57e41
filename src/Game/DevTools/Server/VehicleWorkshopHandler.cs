/*
 * Announces the commands of the vehicle workshop to GameDebugServer, each by its name and a line
 * of help. Register passes them one by one through Route. No command is carried out here, and the
 * parameters in the help are plain text, so they must be kept in step by hand with the code that
 * reads them.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Exposes the tools of the vehicle workshop as routes.</summary>
public static class VehicleWorkshopHandler
{
    /// <summary>
    /// Nothing in this class calls it; the routes become known only when other code does.
    /// </summary>
    public static void Register()
    {
        Route("vehicle_state", "vehicle workshop session state (current vehicle, picked part, rebuild status)");
        Route("vehicle_catalog", "?type=hull|turret|gun|item&search=&offset=0&count=50&detail=true — browse equipable part assets");
        Route("vehicle_rules", "current vehicle part tree as JSON (ruleGuid/parent/slot/transform)");
        Route("vehicle_equip", "?itemGuid=&parentRuleGuid=&slotIndex=0&isMain=false — equip a part (hull first on an empty vehicle)");
        Route("vehicle_remove", "?ruleGuid= — remove a part and its nested children");
        Route("vehicle_transform", "?ruleGuid=&pos=x,y,z&euler=x,y,z&scale=x,y,z — offset a part relative to its slot (any subset)");
        Route("vehicle_props", "?ruleGuid= — a part's editable parameter fields and current values as JSON");
        Route("vehicle_set_props", "?ruleGuid=&json= (or POST body) — merge parameter JSON into a part, then rebuild");
        Route("vehicle_new", "start a fresh empty vehicle (clears undo history)");
        Route("vehicle_load", "?name= — load a saved vehicle preset");
        Route("vehicle_save", "?name=&overwrite=false&thumbnail=true — save the current vehicle (needs hull + turret)");
        Route("vehicle_saves", "list saved vehicle presets");
        Route("vehicle_focus", "?ruleGuid= or ?clear=true — pick a part and aim the camera at it (pairs with /screenshot)");
        Route("vehicle_undo", "undo the last workshop command");
        Route("vehicle_redo", "redo the last undone workshop command");
    }

    /// <summary>
    /// Names are passed without a leading slash. All registrations go through here, so a change to
    /// RegisterTool's parameters needs only one edit.
    /// </summary>
    private static void Route(string name, string help) => GameDebugServer.RegisterTool(name, help);
}
