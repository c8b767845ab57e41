/*
 * Turns changes of the battlefield into replay records: craters, collapsing buildings, smoke and
 * the sky. ListenToWorld attaches the handlers to the shared _battle listener, which EndRecord
 * empties. Each handler converts its event at once and passes a new record to Publish, which
 * stamps it with the recording's clock and queues it for the writing thread. The sky is recorded
 * as a complete state, not as a difference.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Recording of the changes of the world, and of the sky.
public sealed partial class ReplayRecordManager
{
    private void ListenToWorld()
    {
        _battle.Listen<CraterDugEvent>(OnCraterDug);
        _battle.Listen<BuildingFellEvent>(OnBuildingFell);
        _battle.Listen<WeatherStateChangedEvent>(_ => RecordSky());
        _battle.Listen(SmokeAreaManager.Instance.OnSmokeThrown, OnSmokeThrown);
        _battle.Listen(SmokeAreaManager.Instance.OnSmokeCreated, OnSmokeCreated);
        // Weather events only report changes, so the sky at the start needs a record of its own.
        RecordSky();
    }

    private void OnCraterDug(CraterDugEvent crater) =>
        Publish(ReplayMsgType.ReplayMsgTypeCrater, new ReplayCrater { Position = BattleExtension.ToBattle(crater.Place), Size = crater.Size });

    private void OnBuildingFell(BuildingFellEvent fall) => Publish(
        ReplayMsgType.ReplayMsgTypeFall, new ReplayFall { Position = BattleExtension.ToBattle(fall.Place), Push = BattleExtension.ToBattle(fall.Push), Speed = fall.Speed });

    private void OnSmokeThrown(ThrowSmokeParameter grenade) => Publish(ReplayMsgType.ReplayMsgTypeSmokeThrown, new ReplaySmokeThrown
    {
        Position = BattleExtension.ToBattle(grenade.Position),
        Direction = BattleExtension.ToBattle(grenade.Direction),
        Velocity = BattleExtension.ToBattle(grenade.InheritVelocity),
        Distance = grenade.Distance,
        Scale = grenade.Scale
    });

    private void OnSmokeCreated(CreateSmokeParameter cloud) => Publish(ReplayMsgType.ReplayMsgTypeSmoke, new ReplaySmoke
    {
        Position = BattleExtension.ToBattle(cloud.Position),
        Age = cloud.Time,
        Duration = cloud.Duration,
        Scale = cloud.Scale
    });

    private void RecordSky()
    {
        // If no weather can be captured, the record is still published, with HasWeather false and
        // the fields below left unset.
        var sky = new ReplaySky { HasWeather = WeatherSystem.Instance.TryCapture(out WeatherClockSnapshot now) };
        // The time of day becomes one number: 13:30:15 gives (13 * 60 + 30) * 60 + 15 = 48615
        // seconds. Missing cloud variants become empty strings.
        if (sky.HasWeather)
        {
            (sky.Weather, sky.Year, sky.DayOfYear, sky.SecondOfDay) = ((int)now.Weather, now.Year, now.DayOfYear, (now.Hour * 60 + now.Minute) * 60 + now.Second);

            // Do not follow the device's time: it will be different when the replay is watched.
            sky.ProgressMode = (int)(now.ProgressMode == TimeProgressModeAPI.SystemTime ? TimeProgressModeAPI.OneDay : now.ProgressMode);
            (sky.IsPaused, sky.CloudVariant, sky.UpperVariant) = (now.Paused, now.CloudVariant ?? "", now.UpperVariant ?? "");
            (sky.CloudWindOffsetKm, sky.ElapsedSeconds) = (now.CloudWindOffsetKm, now.ElapsedSeconds);
        }

        Publish(ReplayMsgType.ReplayMsgTypeSky, sky);
    }
}
