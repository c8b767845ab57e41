namespace Vantrel.Server.Data.Migrations;

/// <summary>Sums up the battles of older servers, and keeps the latest names of their vehicles.</summary>
internal static class BattleSums
{
    // Changed ids use no index: in its order, the battles of years would be read from all over the disk. Hits that somebody has made up may be
    // too many for their column, and the server would not start.
    public const string Sql = """
        INSERT INTO "VehicleTallies" ("UserId", "VehicleGuid", "VehicleName", "Battles", "Kills", "Damage", "BlockedDamage", "HitCount", "DurationMs")
        SELECT sums."Player", sums."Vehicle", COALESCE(latest."VehicleName", ''), sums."Battles", sums."Kills", sums."Damage", sums."Blocked", sums."Hits", sums."Time"
        FROM (SELECT "UserId" || '' AS "Player", "VehicleGuid" || '' AS "Vehicle", COUNT(*) AS "Battles", SUM("Kills") AS "Kills", SUM("Damage") AS "Damage",
                SUM("BlockedDamage") AS "Blocked", CASE WHEN SUM("HitCount") > 2147483647 THEN 2147483647 ELSE SUM("HitCount") END AS "Hits", SUM("DurationMs") AS "Time", MAX(CASE WHEN "VehicleName" <> '' THEN "Id" END) AS "Named"
            FROM "Battles" GROUP BY "UserId" || '', "VehicleGuid" || '') AS sums
        LEFT JOIN "Battles" AS latest ON latest."Id" = sums."Named"
        """;
}
