using System.IO.Hashing;
using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

/// <summary>What has become of a seeded battle, as one number. A change that is made for speed leaves it as it was.</summary>
internal static class BattleChecksum
{
    public static double Now()
    {
        var course = new List<float> { Rand.Game.Value() };
        foreach (Identity unit in Identity.GlobalTeamList)
        {
            Vector3 place = unit.baseInitSystem!.GetPosition();
            course.AddRange([place.X, place.Y, place.Z, unit.baseInitSystem.basePawn!.hp.Get()]);
        }

        return Crc32.HashToUInt32(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(course)));
    }
}
