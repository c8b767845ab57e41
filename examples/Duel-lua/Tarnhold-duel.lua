-- The main file: it runs once, before the scripts below "user". "Duel.luaentry" names it.
-- Names that it sets are seen by all scripts of this mod, and by no other.
DUEL = {
  RADIUS = 150,          -- of the ring, in metres
  WINS = 3,              -- rounds that win the duel
  SECONDS_OUTSIDE = 10,  -- a tank that stays outside for longer is destroyed
}
