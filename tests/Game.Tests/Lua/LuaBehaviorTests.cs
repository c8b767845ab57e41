/*
 * Puts Lua scripts on vehicles and checks what they do while a headless game runs frames. DataOf
 * loads the vehicle data and waits for the Lua environment, the test then changes that data in
 * place, and Spawn builds a vehicle from it by the same guid, so the change has to come before the
 * spawn. Script wraps Lua text as an asset, and BehaviorOf gives access to the table that a
 * running script calls self. Speeds, distances and tick counts are compared as ranges, because
 * they depend on frames.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class LuaBehaviorTests : IDisposable
{
    /// <summary>Drives the hull without wheels.</summary>
    private const string Hover = """
        local M = Vehicle()
        function M:Initialize() self.top = self.top or 10 end
        function M:OnSpacePressChanged(isPressed) self.brakes = isPressed end
        function M:OnFixedUpdated(step)
          local body, place = self.vehicleState.rigid, self.vehicle:GetPosition()
          local power = self.EnginePowerBuffedCoff:GetBuffValue(1)
          local speed = self.vehicleInput.canControl and self.vehicleInput.accelG * self.top * power or 0
          local forward = self.transform.Forward
          body.Velocity = Vector3(forward.x * speed, (1 - place.y) * 4, forward.z * speed)
          body.AngularVelocity = Vector3(0, self.vehicleInput.steerG, 0)
          self.vehicleOutput.currentSpeed = speed * 3.6
        end
        return M
        """;

    /// <summary>
    /// xUnit creates a new instance of the class for every test, so no field or game is shared
    /// between them.
    /// </summary>
    private readonly TestField _field = new();

    public void Dispose()
    {
        // The tests edit the loaded vehicle data itself, so it is dropped here; otherwise a later
        // test could spawn a t34_85 that still carries these scripts.
        VehicleTextDataManager.ClearAssets();
        _field.Dispose();
    }

    [Fact]
    public async Task Each_vehicle_keeps_its_own_values_and_a_later_one_starts_clean()
    {
        const string counter = """
            local M = Behavior()
            function M:OnStarted() self.started = self.vehicle.VehicleName end
            function M:OnUpdated(dt) self.ticks = (self.ticks or self.first) + 1 end
            function M:OnDestroyed() ended = (ended or 0) + 1 end
            return M
            """;
        // The values are written as text and reach the script typed: "100" can be added to, "true"
        // arrives as a bool, and "return 1" has to stay a string instead of being run as code.
        LuaProperty property = new() { values = [new() { name = "first", value = "100" }, new() { name = "label", value = "return 1" }, new() { name = "isOn", value = "true" }] };
        VehicleTextData data = await DataOf("t34_85");
        data.vehicleLuaBehaviors = [new InstanceLuaBehaviorConfig { luaBehavior = Script<LuaBehaviorScript>(counter), instanceLuaProperty = property }];

        VehicleInitSystem first = _field.Spawn("t34_85"), second = _field.Spawn("t34_85", new Vector3(20, 0, 0));
        _field.Game.Run(1);
        LuaBehaviorComponent used = BehaviorOf(first);
        LuaTable one = used.Instance!, other = BehaviorOf(second).Instance!;
        // A value far from the other vehicle's count makes sharing visible: 0.1 seconds add 5
        // ticks to 1000, while the second vehicle counts on from 100 and has about 155 after 1.1
        // seconds.
        one.Set("ticks", 1000);
        _field.Game.Run(0.1f);
        Assert.Equal((1005, 1), (one.Get<int>("ticks"), one.Get<int>("ticks") / 1000));
        Assert.InRange(other.Get<int>("ticks"), 150, 170);
        Assert.Equal((first.VehicleName, "return 1", true), (one.Get<string>("started"), one.Get<string>("label"), one.Get<bool>("isOn")));

        first.Object.Destroy();
        _field.Game.Run(0.5f);
        VehicleInitSystem third = _field.Spawn("t34_85", new Vector3(-20, 0, 0));
        _field.Game.Run(0.1f);
        // The component of the destroyed vehicle is used again for the third one, so its Lua table
        // must be a new one. Ticks restart from first, which gives about 105; a table left over
        // from the first vehicle would be above 1000.
        Assert.Same(used, BehaviorOf(third));
        Assert.InRange(BehaviorOf(third).Instance!.Get<int>("ticks"), 101, 120);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public async Task A_script_drives_for_the_player_and_finds_ways_for_a_bot()
    {
        (await DataOf("t34_85")).LuaVehicleControllerParameter = new LuaVehicleControllerParameter
        {
            isLua = true,
            luaControllableVehicle = new LuaControllableVehicleInstanceData { luaControllableVehicle = Script<LuaControllableVehicleScript>(Hover) }
        };
        VehicleInitSystem hover = _field.Spawn("t34_85", isPlayer: true);
        _field.Game.Hold(Key.W);
        _field.Game.Run(3);
        // With accelG at 1 and top at 10 the script asks for 10 metres a second, so three seconds
        // lead to about 30 metres, less what is lost at the start.
        Assert.InRange(hover.GetPosition().Z, 20, 35);

        // W is still held, so the buff is the one thing that changes: half of 10 metres a second
        // covers about 10 metres in two seconds, where full power would cover 20.
        var broken = new HalfPower();
        ((IVehicleEngineModule)hover.vehicleComponents.vehicleController!).EnginePowerBuffedCoff.AddBuff(broken);
        float before = hover.GetPosition().Z;
        _field.Game.Run(2);
        Assert.InRange(hover.GetPosition().Z - before, 7, 13);

        // A bot needs a navigation mask and a waypoint type to find its way, and a vehicle driven
        // by a script has to supply both without wheels.
        Assert.Equal((1 << NavArea.Walkable, true), (hover.GetNavAreaMask(), hover.HasWayPointType(ESpaceType.OnGround)));
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public async Task A_drive_that_fails_fails_the_vehicle_with_its_name()
    {
        (await DataOf("t34_85")).LuaVehicleControllerParameter = new LuaVehicleControllerParameter
        {
            isLua = true,
            luaControllableVehicle = new LuaControllableVehicleInstanceData { luaControllableVehicle = Script<LuaControllableVehicleScript>("local M = Vehicle() M.x.y = 1 return M") }
        };
        // M.x is nil, so the script fails while it is loaded. Spawn doesn't throw but returns a
        // vehicle that is already gone, and the log has to name both the line in the script and
        // the part that could not be built.
        Assert.True(_field.Spawn("t34_85").IsGone);
        Assert.Contains(_field.Game.Errors, static error => error.Contains("hover.lua:1:"));
        Assert.Contains(_field.Game.Errors, static error => error.Contains("Failed to put together") && error.Contains("drive"));
    }

    private static LuaBehaviorComponent BehaviorOf(VehicleInitSystem vehicle) => vehicle.Entity!.Get<LuaBehaviorComponent>()!;

    /// <summary>
    /// The name of the file asset is what Lua puts before the line number in its messages, so the
    /// expected "hover.lua:1:" depends on it.
    /// </summary>
    private static T Script<T>(string text) where T : LuaBehaviorScript, new() =>
        new() { Name = "hover", script = new FileAsset(System.Text.Encoding.UTF8.GetBytes(text)) { Name = "hover.lua" } };

    private async Task<VehicleTextData> DataOf(string guid)
    {
        Task<VehicleTextData?> loading = VehicleTextDataManager.AsyncLoadCommonVehicleTextData(TestField.Info(guid));
        // Loading goes on while the game runs frames, so frames are run here before the await. The
        // Lua environment is awaited as well, since the vehicles spawned next need it for their
        // scripts.
        _field.Game.RunUntil(() => loading.IsCompleted && AssetBundleManager.IsMainLuaEnvLoaded, atMostSeconds: 10);
        return (await loading)!;
    }

    private sealed class HalfPower : IBuffCaster
    {
        public bool IsMultipleCoff => true;
        public bool IsZeroBuff => false;
        /// <summary>
        /// Applied to a base of 1, this is meant to leave 0.5, which the Hover script multiplies
        /// into its speed.
        /// </summary>
        public float CoffValue => -0.5f;
        public float ConstValue => 0;
        public string GetBuffDisplayName() => "";
        public void ApplyBuff(IBuffReceiver receiver) { }
        public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
    }
}
