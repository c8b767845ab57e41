/*
 * Announces the tools of the map workshop to the debug server. Register runs through a fixed list,
 * and Route passes each name with its help text to GameDebugServer.RegisterTool. No request is
 * handled here.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Exposes the tools of the map workshop as routes.</summary>
public static class MapWorkshopHandler
{
    public static void Register()
    {
        // The help texts share a pattern: first the parameters, if there are any, then a dash and
        // the purpose. They are plain strings that nothing here compares with the tools, so a
        // parameter that changes in a tool must be changed here by hand.
        Route("map_state", "map workshop session state (current map, item count, scene settings)");
        Route("map_catalog", "?search=&offset=0&count=50&detail=true — browse placeable map assets");
        Route("map_items", "?offset=0&count=100 — list placed items with transforms");
        Route("map_place", "?itemGuid=&pos=x,y,z&euler=x,y,z&scale=x,y,z — place an asset in the scene");
        Route("map_delete", "?ruleGuids=a,b,c — delete placed items");
        Route("map_duplicate", "?ruleGuids=a,b,c — duplicate placed items");
        Route("map_transform", "?ruleGuid=&pos=x,y,z&euler=x,y,z&scale=x,y,z — move/rotate/scale a placed item (any subset)");
        Route("map_props", "?ruleGuid= — a placed item's property JSON (transform fields are informational)");
        Route("map_set_props", "?ruleGuid=&json= (or POST body) — merge property JSON into a placed item (use map_transform for pose)");
        Route("map_scene_settings", "?season=&ocean=true|false&oceanHeight=&vehicleTypes=Ground,Aero — read (no params) or update scene settings");
        Route("map_save", "?name=&overwrite=false — save the map (needs TeamA/TeamB start points + patrol point tags)");
        Route("map_load", "?name= — load a saved map");
        Route("map_maps", "list saved maps");
        Route("map_new", "clear the scene and start a fresh map");
        Route("map_apply_data", "POST body = full DIYMapUserDefined JSON — rebuild the whole scene from data (then map_save)");
        Route("map_navmesh", "rebuild the navigation mesh");
        Route("map_undo", "undo the last map command");
        Route("map_redo", "redo the last undone map command");
    }

    /// <summary>
    /// Passes no callback, so the name is what identifies the tool. Renaming a route here alone
    /// would therefore change which tool is asked for.
    /// </summary>
    private static void Route(string name, string help) => GameDebugServer.RegisterTool(name, help);
}
