-- Runs before any other script can be loaded: the package's before the content is brought up to date, a newer one
-- right after.
print_info("The launcher script runs")
